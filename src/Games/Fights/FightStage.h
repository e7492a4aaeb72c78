// A stage shows a fight. This one stays dark: what would take time is over at once, heroes choose like enemies, and so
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
    virtual Value screen() const { return nullptr; } // The object that scripts know as the fight.

    // The course of the fight
    virtual void onFrame() { }
    virtual void onRound(int) { }
    virtual void onOrder() { } // The turns of a new round.
    virtual int onNext() { return 0; } // The next one is up. Gives the frames that the heads take to move.
    virtual void onTurn(Fight_Role*) { } // The one who is about to choose; null when the turn is over.
    virtual void choose(Fight_Role& hero); // Must send a fight_choice sooner or later.
    virtual void onChosen() { }
    virtual void say(const Text&) { } // The name of a skill
    virtual void onEnd() { }

    // Fighters
    virtual bool place(Fight_Role&) { return true; } // False: there is no place for the fighter.
    virtual void onHp(Fight_Role&) { }
    virtual void onDeath(Fight_Role&, bool /*needDrop*/) { } // An enemy who ran away drops nothing.
    virtual void showNumber(Fight_Role&, const Value&) { } // See FIght_HurtHp.

    // Buffs
    virtual void onBuff(Fight_Buff&) { } // A new one is being laid.
    virtual void onBuffFrame(Fight_Buff&) { }
    virtual void onBuffCount(Fight_Buff&) { } // Fewer or more rounds are left.
    virtual void onBuffAct(Fight_Buff&) { }
    virtual void onBuffEnd(Fight_Buff&) { }
    virtual Value iconOf(const Fight_Buff&) const { return nullptr; }
    virtual void removeIcon(Fight_Buff&) { }
    virtual bool explode(Fight_Buff&) { return false; } // False: the buff must strike at once, unseen.

    // Skills
    virtual Ref<Object> showIcon(Fight_Action_SkillDefault&, const Value& /*slot*/) { return nullptr; } // Owned by it.
    virtual void onSkillStart(Fight_Action_SkillDefault&) { }
    virtual void onStruck(Fight_Action_SkillDefault&, Fight_Role& /*target*/) { }
    virtual void playSound(const Text&) { }
    virtual bool isFlying() const { return false; } // Something is still on its way to strike.
    // A missile, or an effect on one fighter or several. False when the skill must strike at once, without them.
    virtual bool fly(Fight_Action_SkillDefault&, Fight_Role& /*target*/) { return false; }
    virtual bool playEffect(Fight_Action_SkillDefault&, const Value& /*targets*/) { return false; }
    virtual void onLeap(Fight_Action_Skill_Lighting&, Fight_Role& /*target*/) { } // Lightning has struck him.

    static FightStage dark;
};
