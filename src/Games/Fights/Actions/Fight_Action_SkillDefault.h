// A skill in a fight, made from its row of SData_Skills for one fighter at one level. The player, the enemies' rules
// and counterattacks ask it whether it can be used and whom it reaches; then it pays, plays, strikes and ends the turn.
//
// A blow, from the choice to the falling number: Fight::onSelectSkill, resetF, Fight_Action_SkillAniController,
// checkAtkF, onAtkTarF, Fight_Role::beHurtF, FightStage::showNumber.
//
// The class has several source files: Fight_Action_SkillDefault.cpp has its row and its use,
// Fight_Action_SkillDefault_targets.cpp whom it reaches, Fight_Action_SkillDefault_blow.cpp what it does to one of
// them.

#pragma once

#include "Games/Fights/Actions/Fight_ActionDefault.h"
#include "Games/Fights/damage.h"
#include "Games/Fights/target_areas.h"

class Fight_Action_SkillAniController;
class Fight_Buff;

class Fight_Action_SkillDefault : public Fight_ActionDefault {
public:
    Fight_Action_SkillDefault();
    ~Fight_Action_SkillDefault() override;
    void construct(Fight_Role* role);
    void destroyF() override;
    void setDefaultValueByDic(const Value& row); // Reads the row at the level `Lv`.
    void setURL(); // Finds the fighter's clip for the skill.

    // Choosing it
    bool canUse();
    void coolDown(); // A turn has gone by.
    Ref<List> getCanAtkArea(); // Lists of slots. The player chooses from them if there are several.
    int getMinTar(const Value& order = nullptr); // The slot of the first living target in the order.
    Text getIconURL() const;
    Text getShownName() const;
    void addIconSpr(const Value& slot); // Shows its icon in a slot of the player's panel; null takes it away.

    // Using it
    void resetF() override;
    void enterF() override;
    void breakF() override;
    bool canDead() override; // Never: he goes back to his place first, and falls there.
    virtual void checkAtkF(); // A frame at which it strikes.
    virtual Ref<List> onGetRandomTars(const Ref<List>& from);
    void onWaiteFlyEndF(); // Ends it once nothing flies any more.
    virtual void onAniEndF();

    // One blow, one heal
    virtual void onAtkTarF(Fight_Role* target);
    Damage getRoleAtkToTar(Fight_Role* target);
    Blow getBaseHurtToTar(int physical, int magic, Fight_Role* target, bool needCritical);
    void onPureTarF(Fight_Role* target);
    void onAddBuffToTar(Fight_Role* target, const Value& chance, const Value& ids, const Value& info);
    void onCreatFlyObj(Fight_Role* target); // Sends a missile, which strikes when it arrives.
    void onCreatAnimc(
        const Value& targets); // Plays an effect on one or a list of them, which strikes at its own frames.
    void onCreatHitLight(Fight_Role* target);
    void addOneBuffToTar(const Value& id, Fight_Role* target, const Value& info);

    static void sendNetFightInfo(const Value& record); // Sends a record to the server's log, which never answers.

    // What scripts may replace is called on this: the script object that extends the skill, if there is one.
    Made<Fight_Action_SkillDefault> self();
    bool isAttack() const;
    int targetSide() const; // The camp that it acts on: the enemies of its user, or his own.

    Value ID;
    int Lv = 0;
    Text 介绍;
    int cd = 0;
    int countCD = 0; // Turns until it can be used again.
    Value costValue, cost; // The name of a value and an amount of it, or lists of both.
    Text dependValue;
    int dependValueNum = 0;
    bool isPassive = false;
    Key Type, TypeArea, TypeAtk, TypeAni;
    bool canSelectTar = false;
    int needClose = 0; // The distance from the target at which he stops; 0: he stays where he is.
    int Atk = 0;
    int AtkP = 0; // Per cent of the fighter's strength.
    int leastMagic = 0; // A magic attack that counts where the fighter's own is less.
    bool isTruthHurt = false; // True: no defence helps.
    Value buffTempID, tarBuff, tarBuffPer, tarScenceBuff, tarScenceBuffPer, selfBuff, selfBuffPer;
    int pureHP = 0, pureMP = 0, pureRecoverBuff = 0, canToDead = 0;
    Value Dic_Values; // "攻击人数", "重复", "重复衰减", "hp百分比"
    Made<Fight_Action_SkillDefault> skillInside; // The skill that replaces this one while the fighter is transformed.

    Text swfSelf, urlSelf, urlSelfG, swfHitLight, urlHitLight;
    Text Fly_swf, Fly_url;
    int Fly_x0 = 50, Fly_y0 = 0, Fly_spd = 45;
    Text Ani_swf, Ani_url, Ani_urlG;
    Value Ani_hurtFrame;
    Ref<List> Arr_AtkFrame; // The frames of his clip at which it strikes; null: at its end.
    Value soundFrame;
    Text soundName, soundHit;

    bool isShield = false; // True: the icon says that the skill can't be used now.
    bool isEnd = false;
    bool isBreak = false; // True: a target has stopped the skill.
    Ref<List> Arr_hit = list(); // {"id", "info", "time"} by target; "info" is {"伤害", "暴击"} of the first blow.
    Object* script = nullptr; // The script object that extends it.
    Made<Fight_Action_SkillAniController> aniController; // Its steps.

protected:
    void end(); // Ends the use, and with it the turn.

private:
    void takeFields(const Value& row);
    void takeSounds(const Value& row);
    Made<Fight_Action_SkillDefault> inside() const; // The inner one, if it acts now.
    int amountOf(const Value& amount) const;
    void pay(const Value& name, const Value& amount);

    std::vector<Fight_Role*> targetCamp() const; // The fighters by slot; null where nobody was placed.
    int mostBadBuffs() const;
    Ref<List> chooseTargets(const Ref<List>& from);
    Ref<List> narrowedByTaunt(const Ref<List>& targets);
    void strike(Fight_Role* target);

    bool dodges(Fight_Role& target);
    Value hit(Fight_Role& target);
    void stealLife(const Value& hit);
    void rememberHit(const Fight_Role& target, const Value& hit);
    Value* hitOf(const Fight_Role& target) const;

    void openReport(const Fight_Role& target);
    void note(const char* what, const Value& value);
    void noteBuff(const char* what, const Value& value);
    void sendReport();

    std::vector<Made<Fight_Buff>> buffTemp; // The buffs that last as long as this use.
    Ref<Object> m_icon; // Its icon in the player's panel.
    Ref<Map> m_report; // The record of the blow or heal for the log; null when nobody listens.
};

template <>
Class& classOf<Fight_Action_SkillDefault>();
