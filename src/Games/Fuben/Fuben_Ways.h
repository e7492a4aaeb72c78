// Portals, thresholds and the exit.

#pragma once

#include "Games/Fuben/Fuben_Duty.h"

class Fuben_Ways final : public Fuben_Duty {
public:
    void onPortalActF(const Ref<MAP_Item>&); // Wakes a portal.
    void onPortalRunF(const Ref<MAP_Item>&);
    void onWantDoorF(const Ref<MAP_Item>&);
    void onInRoomF(const Ref<MAP_Item>&) const;

private:
    void start() override;
    void wake();
    void travel();
    void onAnswer(bool goes);
    void onPlayed(bool isOpen);
    void onLeave(int target) const;
};

template <>
Class& classOf<Fuben_Ways>();
