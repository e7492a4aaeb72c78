// An object that a skill has sent out and that still has to strike. The skill ends when the last one has.

#pragma once

#include "Games/Fights/Actions/Fight_Action_SkillDefault.h"
#include "Games/Fights/Fight_Role.h"
#include "ui/MyView/MyMC.h"

class ViewClass_FightMain;

class Fight_Flying : public Sprite {
public:
    void destroyF() { dispose(); }
    void dispose() override;
    virtual void enterF() { } // A frame of the fight

    bool end = false;

protected:
    void begin(const Value& skill); // A Fight_Action_SkillDefault, or a script object that extends one.
    bool takeClip(const Text& library, const Text& name); // False: there is no such clip.

    Made<Fight_Action_SkillDefault> m_made;
    Ref<Fight_Action_SkillDefault> m_skill;
    Ref<Fight_Role> m_user;
    ViewClass_FightMain* m_view = nullptr;
    Ref<MyMC> m_clip;
};

template <>
Class& classOf<Fight_Flying>();
