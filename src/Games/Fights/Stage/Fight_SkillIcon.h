// A skill in a slot of the player's panel: its picture, name, level and cost, and why it can't be used.

#pragma once

#include "ui/MyView/MyViewAllCompsController.h"

class Fight_Action_SkillDefault;

class Fight_SkillIcon final : public Object {
public:
    void construct(const Ref<Container>& slot, Fight_Action_SkillDefault* skill);
    void destroyF();

private:
    Ref<SwfSprite> m_icon;
    Ref<MyViewAllCompsController> m_controls;
    Ref<MyViewNumsController> m_turns; // The number of turns until the skill can be used again.
};

template <>
Class& classOf<Fight_SkillIcon>();
