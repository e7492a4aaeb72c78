#include "Games/Fights/Fight_Role.h"

#include "Games/Fights/Fight.h"
#include "Games/Fights/Fight_AI.h"
#include "Games/Fights/Fight_Action_SkillDefault.h"
#include "Games/Fights/Fight_Figure.h"
#include "Games/Fights/fight_words.h"
#include "Games/Models/records.h"
#include "StaticDatas/SData_Buff.h"
#include "StaticDatas/SData_Skills.h"
#include "StaticDatas/tables.h"
#include "object/random.h"
#include "object/serial.h"
#include "shell/MainManager.h"
#include "shell/Tool_Function.h"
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

void Fight_Role::takeValues(const Value& info)
{
    const Value figure = row();
    const auto takeAll = [this](const Value& values) {
        for (const auto& [name, value] : entriesOf(values))
            Dic属性->set(name, value);
    };
    takeAll(info["属性"]);
    if (Dic属性->get(attr::hpMax).isAbsent())
        Dic属性->set(attr::hpMax, Dic属性->get(attr::hp));
    else if (Dic属性->get(attr::hp).isAbsent())
        Dic属性->set(attr::hp, Dic属性->get(attr::hpMax));
    Dic属性->set(attr::怒气, 0);
    take(RoleWidth, figure["宽"]);
    take(RoleHeight, figure["高"]);
    Dic属性->set(attr::skel, figure["skel"]);
    if (info["属性"].isAbsent())
        takeAll(figure["属性"]);
    m_isUnhurt
        = camp == 1 && Dic属性->get(attr::hp) == Dic属性->get(attr::hpMax) && (!rm || rm->infoTemp["hp"].isAbsent());
}

void Fight_Role::addActions(const Value& info)
{
    const Value figure = row();
    for (const auto& [flag, type] : { std::pair("站立", "Fight_Action_Stand"), std::pair("挨打", "Fight_Action_Hurt"),
             std::pair("逃跑", "Fight_Action_Escape") })
        Dic_Actions->set(flag, Tool_Function::onNewClass(type, { this, figure["Action"][flag] }));
    const bool isOwn = !info["技能"].isAbsent();
    for (const auto& [index, skill] : entriesOf(isOwn ? info["技能"] : figure["skill"]))
        learn(skill, isOwn);
}

void Fight_Role::learn(const Value& given, bool withInner)
{
    const Made<Fight_Action_SkillDefault> skill = addSkillF(given);
    if (!skill)
        return;
    Fight_Action_SkillDefault& known = *compiled(skill);
    if (known.Type == SData_Skills::TypeSkill_Passive) {
        known.onAddBuffToTar(this, 100, known.selfBuff, nullptr);
        return known.destroyF();
    }
    Dic_Actions->set("技能" + known.ID.toText(), skill);
    skills.push_back(skill);
    if (withInner && known.skillInside)
        Dic_Actions->set("技能" + compiled(known.skillInside)->ID.toText(), known.skillInside);
}

void Fight_Role::layFirstBuffs(const Value& info)
{
    if (info["baseBuff"].integer() > 0)
        layBuff(info["baseBuff"]);
    const Value kept = info["上次buff"];
    for (const auto& [index, buff] : entriesOf(kept)) {
        if (SData_Buff::getInstance()->Dic[buff["ID"]].isAbsent())
            kept.as<List>()->remove(buff);
        else
            layBuff(buff["ID"], nullptr, record({ { "持续回合", buff["time"] }, { "hp", buff["hp"] } }));
    }
    for (const auto& [index, trait] : entriesOf(info["特质"]))
        for (const auto& [place, id] : entriesOf(SData_Trait::getInstance()->Dic[trait]["buff"]))
            layBuff(id);
    layEquipmentBuffs(info);
}

void Fight_Role::layEquipmentBuffs(const Value& info)
{
    const auto lay = [&](const Text& piece) {
        const Value worn = info[Value(piece)].isAbsent() ? info["属性"][Value(piece)] : info[Value(piece)];
        for (const auto& [id, fields] : entriesOf(worn))
            if (const Made<Fight_Buff> buff = layBuff(id))
                buff.call<&Fight_Buff::initByDic>(fields);
    };
    lay("武器buff");
    for (int position = 0; position <= 9; ++position)
        lay("防具buff" + std::to_string(position));
}

void Fight_Role::destroyF()
{
    const Ref<Fight_Role> kept = this;
    retire();
    destroy(AI, figure);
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
    if (key == attr::变身 && figure) {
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

void Fight_Role::onChangeroleMC(const Text& swf, const Text& url)
{
    if (figure)
        figure->show(url, swf);
}

void Fight_Role::onChangeBuffIconXY()
{
    if (figure)
        figure->hasNewIcons = true;
}

void Fight_Role::onShowBuffActAni(const Ref<Fight_Buff>& buff)
{
    if (figure)
        figure->acting.push_back(buff);
}

Value Fight_Role::Role() const { return figure ? Value(figure->Role) : nullptr; }
double Fight_Role::alpha() const { return figure && figure->Role ? figure->Role->alpha() : 1; }
void Fight_Role::alpha(double alpha)
{
    if (figure && figure->Role)
        figure->Role->alpha(alpha);
}
Value Fight_Role::roleMC() const { return figure ? Value(figure->roleMC) : nullptr; }
Value Fight_Role::McHp() const { return figure ? figure->McHp : nullptr; }

Text Fight_Role::nowMcLink() const { return figure ? figure->nowMcLink : Text(); }

Value Fight_Role::mainView() const
{
    const Value screen = fight ? fight->stage().screen() : Value();
    return screen.isAbsent() ? Value(fight) : screen;
}

// Buffs

void Fight_Role::checkBuffF(const Key& key, const Value& info)
{
    if (key != SData_Buff::BuffCheckType_getValues && tmpDicBuffEffect->size() > 0)
        tmpDicBuffEffect->clear();
    for (std::size_t index = 0; index < buffs.size(); ++index) { // A check may lay or drop some.
        const Made<Fight_Buff> buff = buffs[index];
        if (const Fight_Buff* known = compiled(buff); !known->end && !known->pause)
            buff.call<&Fight_Buff::checkF>(key, info);
    }
}

void Fight_Role::addBuff(const Made<Fight_Buff>& buff)
{
    buffs.push_back(buff);
    onChangeBuffIconXY();
}

void Fight_Role::addLinkBuff(const Text& name, const Made<Fight_Buff>& buff)
{
    if (!dic_linkBuff->has(name))
        dic_linkBuff->set(name, list());
    dic_linkBuff->get(name).as<List>()->add(buff);
}

Made<Fight_Buff> Fight_Role::layBuff(const Value& id, Fight_Role* from, const Value& info)
{
    const Made<Fight_Buff> buff = SData_Buff::getBuffByID(id, this, from, info);
    Fight_Buff* laid = compiled(buff);
    if (!laid || !laid->Role)
        return nullptr;
    if (!buff.native()) // What it extends has joined the fighter; from now on the script answers in its place.
        for (Made<Fight_Buff>& one : buffs)
            if (one.native() == laid)
                one = buff;
    if (laid->TypeLast == SData_Buff::TypeLast_linkFromBuff && from)
        from->addLinkBuff(laid->dicSpeValues["关联"].text(), buff);
    else if (laid->TypeLast == SData_Buff::TypeLast_linkSelfBuff)
        addLinkBuff(laid->dicSpeValues["关联"].text(), buff);
    return buff;
}

std::vector<Made<Fight_Buff>> Fight_Role::badBuffs(bool scene) const
{
    std::vector<Made<Fight_Buff>> bad;
    for (const Made<Fight_Buff>& buff : buffs)
        if (compiled(buff)->isBad && !compiled(buff)->end)
            bad.push_back(buff);
    if (scene && fight)
        for (const Made<Fight_Buff>& buff : fight->sceneBuffs())
            if (compiled(buff)->isBad && !compiled(buff)->end && compiled(buff)->Role == this)
                bad.push_back(buff);
    return bad;
}

void Fight_Role::dispel(int chance, const std::function<void(const Text&)>& onEnded)
{
    for (const Made<Fight_Buff>& buff : badBuffs(true)) {
        if (Random::next() * 100 >= chance)
            continue;
        const Text name = compiled(buff)->Name;
        buff.call<&Fight_Buff::endF>();
        chance = toInt32(chance * SData_Buff::get解除衰减());
        if (onEnded)
            onEnded(name);
    }
}

void Fight_Role::enterBuffF()
{
    for (std::size_t index = 0; index < buffs.size();) {
        const Made<Fight_Buff> buff = buffs[index];
        if (!compiled(buff)->end) {
            buff.call<&Fight_Buff::enterF>();
            ++index;
            continue;
        }
        buffs.erase(buffs.begin() + static_cast<std::ptrdiff_t>(index));
        const Text name = compiled(buff)->Name;
        const Value linked = dic_linkBuff->get(name);
        dic_linkBuff->remove(name);
        for (const auto& [place, one] : entriesOf(linked))
            one.call("endF", {});
    }
}

// Hits and heals

void Fight_Role::startF()
{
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
    if (known && !skill.native()) // From now on the script answers in its place.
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
    const Made<Fight_ActionDefault> begun = action; // It may end at once.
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
    if (figure)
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
