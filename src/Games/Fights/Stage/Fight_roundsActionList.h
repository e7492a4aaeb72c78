// The heads of those who still act in this round, the next one first.

#pragma once

#include "ui/GamePanel.h"

class HeadIconModel;
class TurnOrder;

class Fight_roundsActionList final : public GamePanel {
public:
    Fight_roundsActionList();
    ~Fight_roundsActionList() override;
    void construct(const Ref<SwfSprite>& place, int count); // `count`: how many fighters there are.

    void onNewRoundsF(const TurnOrder& order);
    int onNextF(const TurnOrder& order); // Frames that the heads take to move up.

private:
    struct Head {
        Ref<HeadIconModel> icon;
        Ref<Object> fighter;
    };

    std::vector<Head> Arr_icon;
    std::vector<double> Arr_posizion;
};

template <>
Class& classOf<Fight_roundsActionList>();
