#include "Games/Fights/Fight_Role.h"

#include "Games/Fights/Actions/Fight_Action_SkillDefault.h"
#include "Games/Fights/Fight.h"
#include "Games/Fights/Fight_AI.h"
#include "Games/Fights/fight_words.h"
#include "Games/Models/records.h"
#include "StaticDatas/SData_Buff.h"
#include "StaticDatas/SData_Skills.h"
#include "StaticDatas/tables.h"
#include "shell/MainManager.h"
#include "shell/Tool_ObjUtils.h"
#include "shell/warn.h"

REFLECT(Fight_Role, Object, get属性, change属性, changeTemp属性, takeBack, checkBuffF, addBuff, addLinkBuff, layBuff,
    beHurtF, bePureF, onRealDeadF, addSkillF, getSkillBySID, changeRoleFlag, onRoundStartF, enterF, enterBuffF,
    onActionEnd, isFront, isMiddle, isBack, readonly(isMainRole), onChangeroleMC, onChangeroleMC_Skel,
    onChangeBuffIconXY, onShowBuffActAni, readonly(Role), x, y, z, alpha, readonly(roleMC), readonly(McHp),
    readonly(nowMcLink), dic_linkBuff, readonly(mainView), readonly(Arr_Buff), readonly(Arr_Skill), stopStandAni, ID,
    rm, RoleID, Name, camp, Position, RoleWidth, RoleHeight, Role_x, Role_y, Role_z, isDead, isEscape, haveMoreAction,
    busy, drop, Dic属性, tmpDicBuffEffect, Dic_Actions, action, lastAction, nowAction, nowTars, nowSelectTar, fight, AI,
    figure);

Fight_Role::Fight_Role() = default;
Fight_Role::~Fight_Role() = default;

void Fight_Role::construct(const Value& info, const Ref<Fight>& owner)
{
    fight = owner.get();
    if (info.isAbsent())
        return;
    rm = info["rm"].to<Ref<RoleModel>>();
    Name = info["Name"].isAbsent() ? info["昵称"].text() : info["Name"].text();
    ID = info["ID"];
    RoleID = info["RoleID"].integer();
    camp = info["阵营"].integer();
    Position = info["位置"].integer();
    takeValues(info);
    addActions(info);
    layFirstBuffs(info);
    take(Role_x, info["Role_x"]);
    take(Role_y, info["Role_y"]);
    take(Role_z, info["Role_z"]);
}

void Fight_Role::destroyF()
{
    const Ref<Fight_Role> kept = this;
    retire();
    destroy(AI);
    figure->destroyF();
    action = lastAction = nullptr;
    const Ref<Map> actions = std::exchange(Dic_Actions, dictionary());
    for (const auto& [flag, one] : *actions)
        Tool_ObjUtils::destroyF_One(one);
    skills.clear();
    for (const Made<Fight_Buff>& buff : std::exchange(buffs, {}))
        buff.call<&Fight_Buff::destroyF>();
    dic_linkBuff = dictionary();
    nowTars = nullptr;
    tmpDicBuffEffect->clear();
    rm = nullptr;
    drop = nullptr;
    fight = nullptr;
}

// Values

Value Fight_Role::get属性(const Key& key, bool nullTOzero)
{
    if (!std::exchange(m_isReading, true)) { // A buff that reads a value because one is read would never end.
        checkBuffF(SData_Buff::BuffCheckType_getValues);
        m_isReading = false;
    }
    if (tmpDicBuffEffect->size() > 0)
        if (const Value& replaced = tmpDicBuffEffect->get(key); !replaced.isAbsent())
            return replaced;
    const Value& base = Dic属性->get(key);
    const Value& temporary = DicTemp属性->size() > 0 ? DicTemp属性->get(key) : undefined;
    if (!temporary.isAbsent() && temporary != 0)
        return temporary.isText() ? temporary : Value(orZero(base) + temporary.number());
    return base.isAbsent() ? nullTOzero ? Value(0) : Value(nullptr) : base;
}

void Fight_Role::change属性(const Key& key, const Value& value, bool 强制)
{
    const Value& base = Dic属性->get(key);
    if (强制 || value.isAbsent() || base.isAbsent() || !value.isNumber())
        Dic属性->set(key, value);
    else if (key == attr::怒气)
        MainManager::getInstence()->MEM->dispatchF("消耗怒气", list({ this, value }));
    else
        Dic属性->set(key, base.number() + value.number());
    if (key == attr::变身) {
        figure->rebuild();
    } else if (key == attr::hp || key == attr::hpMax) {
        if (key == attr::hpMax && value.number() > 0
            && camp == 2) // A hero's was counted with the buffs that he always has.
            Dic属性->set(attr::hp, orZero(Dic属性->get(attr::hp)) + value.number());
        if (fight)
            fight->stage().onHp(*this);
    }
}

void Fight_Role::takeBack(const Key& key, double added)
{
    if (key != attr::hpMax)
        return change属性(key, -added);
    Dic属性->set(key, orZero(Dic属性->get(key)) - added);
    if (fight)
        fight->stage().onHp(*this);
}

void Fight_Role::changeTemp属性(const Key& key, const Value& value, bool 强制)
{
    const Value& held = DicTemp属性->get(key);
    DicTemp属性->set(key,
        强制 || held.isAbsent() || value.isText() || held.isText() ? value : Value(held.number() + value.number()));
}

Value Fight_Role::row() const { return SData_Faces::getInstance()->Dic[RoleID]; }

void Fight_Role::onChangeroleMC(const Text& swf, const Text& url) { figure->show(url, swf); }
void Fight_Role::onChangeBuffIconXY() { figure->onIcons(); }
void Fight_Role::onShowBuffActAni(const Ref<Fight_Buff>& buff) { figure->onAct(buff); }

Value Fight_Role::partOfFigure(const char* name) const
{
    const Value part = Value(figure)[name];
    return part.isUndefined() ? nullptr : part;
}

Value Fight_Role::Role() const { return partOfFigure("Role"); }
Value Fight_Role::roleMC() const { return partOfFigure("roleMC"); }
Value Fight_Role::McHp() const { return partOfFigure("McHp"); }
Text Fight_Role::nowMcLink() const { return partOfFigure("nowMcLink").text(); }

double Fight_Role::alpha() const
{
    const Value place = Role();
    return place.isAbsent() ? 1 : place["alpha"].number();
}

void Fight_Role::alpha(double alpha)
{
    if (const Value place = Role(); !place.isAbsent())
        place.set("alpha", alpha);
}

Value Fight_Role::mainView() const
{
    const Value screen = fight ? fight->stage().screen() : Value();
    return screen.isAbsent() ? Value(fight) : screen;
}

// Hits and heals

void Fight_Role::startF()
{
    // Town and dungeon add up the same things in another order, and so come to another sum.
    if (const int known = camp == 1 && rm ? rm->getMaxHP() : 0; known > 0)
        change属性(attr::hpMax, known + m_lentLife, true);
    if (m_isUnhurt)
        change属性(attr::hp, get属性(attr::hpMax), true);
    fight->stage().onHp(*this);
}

void Fight_Role::beHurtF(int atkP, int atkM, bool isCritical, const Value&)
{
    for (const int amount : { atkP, atkM })
        if (amount > 0) {
            fight->stage().showNumber(*this, isCritical ? Value(record({ { "暴击", amount } })) : Value(amount));
            change属性(attr::hp, -amount);
        }
    fight->stage().onHp(*this);
    if (isDead)
        return;
    if (value(attr::hp) <= 0) {
        if (!action || action.call<&Fight_ActionDefault::canDead>())
            onRealDeadF();
    } else if (nowAction == "挨打" || nowAction == "站立") {
        changeRoleFlag("挨打");
    }
}

void Fight_Role::dieIfDrained()
{
    if (!isDead && value(attr::hp) <= 0)
        onRealDeadF();
}

void Fight_Role::onRealDeadF(bool needDrop)
{
    if (isDead)
        return;
    change属性(attr::hp, 0, true);
    isDead = true;
    MainManager::getInstence()->MEM->dispatchF("角色死亡", this);
    if (needDrop)
        changeRoleFlag("挨打");
    fight->stage().onDeath(*this, needDrop);
    for (const Made<Fight_Buff>& buff : std::vector(buffs))
        buff.call<&Fight_Buff::onRoleDeadF>();
    enterBuffF();
}

void Fight_Role::bePureF(int hp, const Value&)
{
    if (hp <= 0)
        return;
    int bonus = value(attr::治疗加成);
    checkBuffF(SData_Buff::BuffCheckType_BePureHP);
    if (const Value& replaced = tmpDicBuffEffect->get(attr::治疗加成); !replaced.isAbsent())
        bonus = replaced.integer();
    if (bonus != 0)
        hp = toInt32(hp + hp * static_cast<double>(bonus) / 100);
    if (hp <= 0)
        return;
    fight->stage().showNumber(*this, record({ { "回复HP", hp } }));
    const int missing = value(attr::hpMax) - value(attr::hp);
    if (missing > 0)
        change属性(attr::hp, std::min(hp, missing));
    fight->stage().onHp(*this);
    checkBuffF(SData_Buff::BuffCheckType_BePureEnd);
}

// Actions

Made<Fight_Action_SkillDefault> Fight_Role::addSkillF(const Value& s) const
{
    const Value self = const_cast<Fight_Role*>(this);
    const Made<Fight_Action_SkillDefault> skill = s.isNumber() ? SData_Skills::creatSkillF(self, s, 1)
        : s.as<Map>() ? SData_Skills::creatSkillF(self, s["id"], s["lv"].integer())
                      : Ref<Object>(s.object());
    Fight_Action_SkillDefault* known = compiled(skill);
    if (known && !skill.native()) // The script answers in its place from now on.
        known->script = skill.object().get();
    return known ? skill : nullptr;
}

Made<Fight_Action_SkillDefault> Fight_Role::getSkillBySID(const Value& sid) const
{
    for (const Made<Fight_Action_SkillDefault>& skill : skills)
        if (compiled(skill)->ID.looselyEquals(sid))
            return skill;
    return nullptr;
}

void Fight_Role::changeRoleFlag(const Text& flag)
{
    if (action)
        action.call<&Fight_ActionDefault::breakF>();
    lastAction = std::exchange(action, nullptr);
    nowAction = flag;
    action = Ref<Object>(Dic_Actions->get(flag).object());
    if (!action)
        return warn({ ID.toText() + "角色无法进入flag=" + flag });
    const Made<Fight_ActionDefault> begun = action; // The action may end at once.
    begun.call<&Fight_ActionDefault::resetF>();
}

void Fight_Role::onRoundStartF()
{
    change属性(attr::沉默, nullptr, true);
    for (const Made<Fight_Action_SkillDefault>& skill : skills)
        skill.call<&Fight_Action_SkillDefault::coolDown>();
    for (const Made<Fight_Buff>& buff : std::vector(buffs))
        buff.call<&Fight_Buff::onRoundF>();
    DicTemp属性->clear();
}

void Fight_Role::enterF()
{
    const Made<Fight_ActionDefault> now = action;
    if (isDead) {
        if (now && nowAction == "挨打")
            now.call<&Fight_ActionDefault::enterF>();
        return;
    }
    if (now)
        now.call<&Fight_ActionDefault::enterF>();
    figure->follow();
    enterBuffF();
}

void Fight_Role::onActionEnd()
{
    checkBuffF(SData_Buff::BuffCheckType_ActionEnd);
    for (const Made<Fight_Action_SkillDefault>& skill : skills)
        skill.call<&Fight_Action_SkillDefault::addIconSpr>(Value(nullptr));
    if (fight)
        fight->onNowRoleEndF();
}

bool Fight_Role::isFront() const { return fight->getFrontPos(camp)->indexOf(Position) >= 0; }
bool Fight_Role::isMiddle() const { return fight->getMiddlePos(camp)->indexOf(Position) >= 0; }
bool Fight_Role::isBack() const { return fight->getBackPos(camp)->indexOf(Position) >= 0; }

Ref<List> Fight_Role::Arr_Buff() const
{
    const Ref<List> all = list();
    for (const Made<Fight_Buff>& buff : buffs)
        all->add(buff);
    return all;
}

Ref<List> Fight_Role::Arr_Skill() const
{
    const Ref<List> all = list();
    for (const Made<Fight_Action_SkillDefault>& skill : skills)
        all->add(skill);
    return all;
}
