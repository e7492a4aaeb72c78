// Chests, what beaten monsters left, and merchants.

#pragma once

#include "Games/Fuben/Fuben_Duty.h"

class MAP_EventPicks;

class Fuben_Loot final : public Fuben_Duty {
public:
    Fuben_Loot();
    ~Fuben_Loot() override;
    void onWantOpenBox(const Ref<MAP_Item>&);
    void onWantPickF(const Ref<MAP_EventPicks>&);
    void onWantShopF();

private:
    void start() override;
    void onReply(const Value& reply);
    void onOpened(const Ref<List>& taken, const Ref<List>& left);
    void onBoxEnd(const Ref<List>& taken, const Value& picked);
    void onPicked(const Value& picked);
    void fly(const Ref<List>& taken, const Value& picked, const Square& from) const;

    Ref<MAP_EventPicks> m_picks;
};

template <>
Class& classOf<Fuben_Loot>();
