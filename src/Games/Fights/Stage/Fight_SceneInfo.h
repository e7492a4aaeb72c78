// The banner: the round, and the skill that somebody uses.

#pragma once

#include "ui/GamePanel.h"

class Fight_SceneInfo final : public GamePanel {
public:
    void construct(const Ref<SwfSprite>& place) { takePlace(place); }
    void onNewRoundF(int round) { controls->setNum("num_回合", round); }
    void onShowSkillName(const Text& name) { controls->setText("tx_skillName", name); }
};

template <>
Class& classOf<Fight_SceneInfo>();
