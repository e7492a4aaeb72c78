// A fighter: a hero of the party (camp 1) or an enemy (camp 2), on one of the seven slots of his side. All that happens
// to him goes through here: his buffs see each value that is read, each hit and each heal.
//
// The class has several source files: Fight_Role_start.cpp has what he brings along, Fight_Role_buffs.cpp his
// buffs, Fight_Role.cpp his values and what he does and suffers.

#pragma once

#include "Games/Fights/Actions/Fight_ActionDefault.h"
#include "Games/Fights/Buffs/Fight_Buff.h"
#include "Games/Fights/FightFigure.h"
#include "Games/Models/RoleModel.h"

class Fight;
class Fight_AI;
class Fight_Action_SkillDefault;

class Fight_Role final : public Object {
public:
    Fight_Role();
    ~Fight_Role() override;
    // `info`: what RoleModel::getFightRoleInfo gives, with "阵营" and "位置".
    void construct(const Value& info, const Ref<Fight>& fight);
    void destroyF();

    // Values, as they are right now. Buffs may replace one, or add to it until his next turn.
    Value get属性(const Key& key, bool nullTOzero = true);
    int value(const Key& key) { return get属性(key).integer(); }
    // Adds to a number, unless forced. "怒气" goes to his side.
    void change属性(const Key& key, const Value& value, bool 强制 = false);
    void takeBack(const Key& key, double added); // Undoes what a buff had added. A greater maximum heals nobody then.
    void changeTemp属性(const Key& key, const Value& value, bool 强制 = false);

    // Asks every buff. What they answer stands in tmpDicBuffEffect until the next check.
    void checkBuffF(const Key& key, const Value& info = nullptr);
    bool isMarked(const Key& mark) const { return tmpDicBuffEffect->get(mark) == Value(true); }
    void addBuff(const Made<Fight_Buff>& buff);
    void addLinkBuff(const Text& name, const Made<Fight_Buff>& buff); // The buff ends with the one of that name.
    // Lays a buff on him, given by `from` or by nobody. Null when there is no such buff or he does not take it.
    Made<Fight_Buff> layBuff(const Value& id, Fight_Role* from = nullptr, const Value& info = nullptr);
    std::vector<Made<Fight_Buff>> badBuffs() const; // The fighter's own harmful buffs that have not ended.
    std::vector<Made<Fight_Buff>> badBuffsAround() const; // The same, with those of the fight that were laid on him.
    // Ends harmful buffs, each with that chance in per cent, which shrinks with every success.
    void dispel(int chance, const std::function<void(const Text& name)>& onEnded = nullptr);

    void startF(); // Called once he is in his place with all his buffs: if he came unhurt, he has all of his life then.
    void beHurtF(int atkP, int atkM, bool isCritical = false, const Value& from = nullptr);
    void bePureF(int hp, const Value& from = nullptr);
    void onRealDeadF(bool needDrop = true);
    void dieIfDrained(); // What takes life without a blow leaves him standing at 0, until this lets him fall.

    Made<Fight_Action_SkillDefault> addSkillF(const Value& s) const; // An id, {"id", "lv"}, or a skill.
    Made<Fight_Action_SkillDefault> getSkillBySID(const Value& sid) const;
    void changeRoleFlag(const Text& flag); // "站立", "挨打", "逃跑", or "技能" with an id.

    void onRoundStartF(); // Called when his turn begins.
    void enterF(); // A frame.
    void enterBuffF();
    void onActionEnd(); // Called when he has done what he chose.

    bool isFront() const;
    bool isMiddle() const;
    bool isBack() const;
    bool isMainRole() const { return rm && rm->isMainRole; }
    Value row() const; // The row of his figure in SData_Faces.

    // The fighter's figure, for scripts
    void onChangeroleMC(const Text& swf, const Text& url);
    void onChangeroleMC_Skel(const Text& url) { onChangeroleMC(nullptr, url); }
    void onChangeBuffIconXY(); // The icons above him stand in line again.
    void onShowBuffActAni(const Ref<Fight_Buff>& buff); // Shows that the buff acts, when its turn comes.
    Value Role() const; // The figure's place on the screen.
    double x() const { return Role_x; }
    void x(double x) { Role_x = x; }
    double y() const { return Role_y; }
    void y(double y) { Role_y = y; }
    double z() const { return Role_z; }
    void z(double z) { Role_z = z; }
    double alpha() const;
    void alpha(double alpha);
    Value roleMC() const;
    Value McHp() const;
    Text nowMcLink() const; // The clip or label that his figure shows.

    Value mainView() const; // The screen of the fight, if there is one.
    Ref<List> Arr_Buff() const;
    Ref<List> Arr_Skill() const;

    static inline int stopStandAni = 0; // 1: enemies stand still, 2: everybody does, for slow devices.

    Value ID;
    Ref<RoleModel> rm;
    int RoleID = 0;
    Text Name;
    int camp = 0;
    int Position = 0;
    int RoleWidth = 20;
    int RoleHeight = 100;
    double Role_x = 0;
    double Role_y = 0; // The height above the ground.
    double Role_z = 0; // The place of his feet on the screen.
    bool isDead = false;
    bool isEscape = false;
    bool haveMoreAction = false; // True: the fighter is taking his extra action.
    int busy = 0; // Explosions that are running on him.
    Value drop; // The things that he leaves.

    Ref<Map> Dic属性 = dictionary();
    Ref<Map> tmpDicBuffEffect = dictionary();
    std::vector<Made<Fight_Buff>> buffs;
    Ref<Map> dic_linkBuff = dictionary(); // Lists of buffs by the name of the one that they end with.
    std::vector<Made<Fight_Action_SkillDefault>> skills; // The skills that he can use.
    Ref<Map> Dic_Actions = dictionary();
    Made<Fight_ActionDefault> action, lastAction;
    Text nowAction;
    Ref<List> nowTars; // The targets of his skill.
    int nowSelectTar = 0; // The slot that was chosen for it.

    Fight* fight = nullptr;
    Ref<Fight_AI> AI; // The rules that choose for an enemy; heroes have the player.
    Ref<FightFigure> figure = make<FightFigure>();

private:
    Value partOfFigure(const char* name) const;
    void takeValues(const Value& info);
    void addActions(const Value& info);
    void learn(const Value& skill, bool withInner);
    void layFirstBuffs(const Value& info);
    void layEquipmentBuffs(const Value& info);

    Ref<Map> DicTemp属性 = dictionary();
    bool m_isUnhurt = false; // True: the fighter has lost no life in this run of the dungeon.
    int m_lentLife = 0; // What buffs add to his most life that he has in this run alone.
    bool m_isReading = false; // True: a value is being read, and buffs know of it.
};

template <>
Class& classOf<Fight_Role>();
