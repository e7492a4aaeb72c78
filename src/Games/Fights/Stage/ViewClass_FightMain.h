// The screen of a fight. It shows what the Fight computes, hands it the frames, and asks the player for his heroes'
// turns. At the end it leads back to where the party came from; see Fight_Result.
//
// The class has two source files: ViewClass_FightMain_stage.cpp has what the fight tells it.

#pragma once

#include "Games/Fights/Fight.h"
#include "Games/Fights/Stage/FIght_HurtHp.h"
#include "Games/Fights/Stage/Fight_Flying.h"
#include "ui/GameWindow.h"

class Fight_RoleInfo;
class Fight_Result;
class Fight_SceneInfo;
class Fight_roundsActionList;
class InfoWindow_Role;
class MySoundManagerOne;

class ViewClass_FightMain final : public GameWindow, public FightStage {
public:
    ViewClass_FightMain();
    ~ViewClass_FightMain() override;
    void construct(const Value& info); // See Fuben_FightStart::fightInfo.
    void dispose() override;
    static ViewClass_FightMain* of(const Fight_Role& role)
    {
        return static_cast<ViewClass_FightMain*>(&role.fight->stage());
    }
    // The dungeon loads both before, so that no fight begins with a black screen.
    static Text sceneryOf(int mission); // The library
    static Text usualMusic();

    // Lays something above everything in the view, or (`isG`) beneath all fighters.
    void addLightMc(const Value& display, bool isG = false);
    void addHurtMc(const Value& number); // A FIght_HurtHp, which goes when it has ended.
    void addFlyObject(const Ref<Fight_Flying>& fly, bool isG = false);
    struct Clip {
        Text name; // The clip's name. Null: nothing plays.
        Text library = nullptr; // Null: the fight's own.
        double height = 0; // The height above the fighter's feet.
        bool isBeneath = false; // True: all fighters stand before the clip.
        bool isMirrored = false;
    };
    void playOnce(const Clip& clip, const Fight_Role& at);

    // Scripts call these on the screen and mean the fight.
    Ref<Map> Dic_roles() const { return fight->Dic_roles; }
    Ref<List> Arr_flyObj() const;
    Ref<List> Arr_scenceBuff() const { return fight->Arr_scenceBuff(); }
    void addScenceBuff(const Made<Fight_Buff>& buff) { fight->addScenceBuff(buff); }
    Ref<Fight_Role> getRoleByPostion(int po, int camp) const { return fight->getRoleByPostion(po, camp); }
    Ref<List> getFrontPos(int camp) const { return fight->getFrontPos(camp); }
    Ref<List> getMiddlePos(int camp) const { return fight->getMiddlePos(camp); }
    Ref<List> getBackPos(int camp) const { return fight->getBackPos(camp); }
    void onCheckScenceBuff() { fight->onCheckScenceBuff(); }
    void onNowRoleEndF() { fight->onNowRoleEndF(); }
    void onWantEscapeF() { fight->onWantEscapeF(); }

    bool onCheckGuide(); // True when a step of the tutorial comes first.
    void onGuideBack(const Value&);

    Ref<Fight> fight = make<Fight>(nullptr);

    Point middleXYLeft, middleXYRight; // The middle of each side.

private:
    void load();
    void onOpen() override;
    void showScenery();
    void enterF();
    void measure();
    void sortFigures();
    void shake();
    void onGodsSkill();
    void onRoleTapped(Fight_Role* role);

    bool isLit() const override { return true; }
    Value screen() const override { return const_cast<ViewClass_FightMain*>(this); }
    void onFrame() override;
    void onRound(int) override;
    void onOrder() override;
    int onNext() override;
    void onTurn(Fight_Role*) override;
    void choose(Fight_Role& hero) override;
    void onChosen() override;
    void say(const Text&) override;
    void onEnd() override;
    bool place(Fight_Role&) override;
    void onHp(Fight_Role&) override;
    void onDeath(Fight_Role&, bool needDrop) override;
    void showNumber(Fight_Role&, const Value&) override;
    void onBuff(Fight_Buff&) override;
    void onBuffFrame(Fight_Buff&) override;
    void onBuffCount(Fight_Buff&) override;
    void onBuffAct(Fight_Buff&) override;
    void onBuffEnd(Fight_Buff&) override;
    Value iconOf(const Fight_Buff&) const override;
    void removeIcon(Fight_Buff&) override;
    bool explode(Fight_Buff&) override;
    Ref<Object> showIcon(Fight_Action_SkillDefault&, const Value& slot) override;
    void onSkillStart(Fight_Action_SkillDefault&) override;
    void onStruck(Fight_Action_SkillDefault&, Fight_Role& target) override;
    void playSound(const Text&) override;
    bool isFlying() const override { return !m_flying.empty(); }
    bool fly(Fight_Action_SkillDefault&, Fight_Role& target) override;
    bool playEffect(Fight_Action_SkillDefault&, const Value& targets) override;
    void onLeap(Fight_Action_Skill_Lighting&, Fight_Role& target) override;

    Text music() const;

    Made<Fight_RoleInfo> nowRoleInfo; // The player's panel
    Ref<Fight_SceneInfo> sceneInfo;
    Ref<Fight_roundsActionList> mcActList;
    Ref<SwfSprite> nowRoleLight; // Shines above the one whose turn it is.
    std::vector<Fight_Role*> m_order; // The figures from the back to the front.
    std::vector<Made<FIght_HurtHp>> Arr_hurtHp;
    std::vector<Ref<Fight_Flying>> m_flying;
    int m_shaking = 0; // Frames for which the view still trembles.
    Ref<InfoWindow_Role> winRoleInfo;
    Ref<MySoundManagerOne> m_sounds;
    Ref<Fight_Result> m_result;
    double lastMS = 0; // The time at which the device's speed began to be measured.
    int countSec = -1;
};

template <>
Class& classOf<ViewClass_FightMain>();
