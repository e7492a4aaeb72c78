// The party's values together, such as its chance to disarm a trap.

#pragma once

#include "ui/GamePanel.h"

class Fuben_UI_TeamInfos final : public GamePanel {
public:
    void construct(const Ref<SwfSprite>& place);
    void onRefreshF();

    Value dicValue = dictionary(); // Sum by value, for those that the layout shows.
};

template <>
Class& classOf<Fuben_UI_TeamInfos>();
