// Where a fight is seen. This one stays dark: what would take time is over at once, heroes choose like enemies, and so
// a fight on it runs to its end as fast as it can be computed.

#pragma once

#include "object/class.h"

class Fight;
class Fight_Action_SkillDefault;
class Fight_Action_Skill_Lighting;
class Fight_Buff;
class Fight_Role;

class FightStage {
public:
    virtual ~FightStage() = default;
    virtual bool isLit() const { return false; }
    virtual Value screen() const { return nullptr; } // What scripts know as the fight.

    // The course of the fight
    virtual void onFrame() { }
    virtual void onRound(int) { }
    virtual int showOrder(bool /*isNewRound*/) { return 0; } // Frames that its icons take to slide.
    virtual void onTurn(Fight_Role*) { } // He is about to choose; null when the turn is over.
    virtual void choose(Fight_Role& hero); // Must dispatch "Fight_选择技能" sooner or later.
    virtual void onChosen() { }
    virtual void say(const Text&) { } // The name of a skill
    virtual void onEnd() { }

    // Fighters
    virtual bool place(Fight_Role&) { return true; } // False where there is no place.
    virtual void onHp(Fight_Role&) { }
    virtual void onDeath(Fight_Role&, bool /*needDrop*/) { }
    virtual void showNumber(Fight_Role&, const Value&) { } // See FIght_HurtHp.

    // Buffs
    virtual void onBuff(Fight_Buff&) { } // It is being laid.
    virtual void onBuffFrame(Fight_Buff&) { }
    virtual void onBuffCount(Fight_Buff&) { } // Fewer or more rounds are left.
    virtual void onBuffAct(Fight_Buff&) { }
    virtual void onBuffEnd(Fight_Buff&) { }
    virtual bool explode(Fight_Buff&) { return false; } // False: it strikes at once.

    // Skills
    virtual void onSkillStart(Fight_Action_SkillDefault&) { }
    virtual void onStruck(Fight_Action_SkillDefault&, Fight_Role& /*target*/) { } // The light of the hit
    virtual void playSound(const Text&) { }
    virtual bool isFlying() const { return false; } // Something is still on its way to strike.
    virtual bool fly(Fight_Action_SkillDefault&, Fight_Role& /*target*/)
    {
        return false;
    } // False: it is there at once.
    virtual bool playEffect(Fight_Action_SkillDefault&, const Value& /*targets*/) { return false; }
    virtual void onLeap(Fight_Action_Skill_Lighting&, Fight_Role& /*target*/) { }

    static FightStage dark;
};
