#include "Games/Fights/Fight_Action_SkillDefault.h"

#include "Games/Fights/Fight.h"
#include "Games/Fights/Fight_Action_SkillAniController.h"
#include "Games/Fights/Fight_SkillIcon.h"
#include "Games/Fights/fight_log.h"
#include "Games/Fights/fight_words.h"
#include "Games/Models/records.h"
#include "StaticDatas/SData_Buff.h"
#include "StaticDatas/SData_Skills.h"
#include "StaticDatas/tables.h"
#include "object/random.h"
#include "shell/MyEventManagerOne.h"
#include "shell/Tool_Function.h"
#include "shell/Tool_ObjUtils.h"
#include "ui/Tools/AlertSmall.h"

#include <cmath>

REFLECT(Fight_Action_SkillDefault, Fight_ActionDefault, setDefaultValueByDic, setURL, canUse, coolDown, getCanAtkArea,
    getMinTar, getIconURL, getShownName, addIconSpr, checkAtkF, onGetRandomTars, onWaiteFlyEndF, onAniEndF, onAtkTarF,
    getRoleAtkToTar, getBaseHurtToTar, onPureTarF, onAddBuffToTar, onCreatFlyObj, onCreatAnimc, onCreatHitLight,
    addOneBuffToTar, sendNetFightInfo, ID, Lv, 介绍, cd, countCD, costValue, cost, dependValue, dependValueNum,
    isPassive, Type, TypeArea, TypeAtk, TypeAni, canSelectTar, needClose, Atk, AtkP, isTruthHurt, buffTempID, tarBuff,
    tarBuffPer, tarScenceBuff, tarScenceBuffPer, selfBuff, selfBuffPer, pureHP, pureMP, pureRecoverBuff, canToDead,
    Dic_Values, skillInside, swfSelf, urlSelf, urlSelfG, swfHitLight, urlHitLight, Fly_swf, Fly_url, Fly_x0, Fly_y0,
    Fly_spd, Ani_swf, Ani_url, Ani_urlG, Ani_hurtFrame, Arr_AtkFrame, soundFrame, soundName, soundHit, isShield, isEnd,
    isBreak, Arr_hit);

using Skills = SData_Skills;

Fight_Action_SkillDefault::Fight_Action_SkillDefault() = default;
Fight_Action_SkillDefault::~Fight_Action_SkillDefault() = default;

void Fight_Action_SkillDefault::construct(Fight_Role* role)
{
    Role = role;
    TypeAni = Skills::TypeAni_Nor;
    if (role)
        aniController = make<Fight_Action_SkillAniController>(this);
}

void Fight_Action_SkillDefault::destroyF()
{
    const Ref<Fight_Action_SkillDefault> kept = this;
    const Made<Fight_Action_SkillDefault> inner = std::exchange(skillInside, nullptr);
    if (inner)
        inner.call<&Fight_Action_SkillDefault::destroyF>();
    destroy(m_icon, aniController);
    buffTemp.clear();
    script = nullptr;
    Fight_ActionDefault::destroyF();
}

Made<Fight_Action_SkillDefault> Fight_Action_SkillDefault::self() { return Ref<Object>(script ? script : this); }
bool Fight_Action_SkillDefault::isAttack() const { return Type == Skills::TypeSkill_Atk; }

// Its row

void Fight_Action_SkillDefault::setDefaultValueByDic(const Value& row)
{
    if (row.isAbsent())
        return;
    take(Lv, row["Lv"]);
    takeFields(row);
    if (const Value changes = Skills::getLevelChanges(row, Lv); !changes.isAbsent())
        takeFields(changes);
    if (!row["音效名"].isAbsent() || !row["击中音效"].isAbsent())
        takeSounds(row);
    setURL();
}

void Fight_Action_SkillDefault::takeFields(const Value& row)
{
    take(ID, row["ID"]);
    take(Name, row["Name"]);
    take(介绍, row["介绍"]);
    take(cd, row["cd"]);
    take(costValue, row["costValue"]);
    take(cost, row["cost"]);
    take(dependValue, row["dependValue"]);
    take(dependValueNum, row["dependValueNum"]);
    take(isPassive, row["被动"]);
    take(swf, row["swf"]);
    take(Type, row["Type"]);
    if (const Value byHand = row["手选"]; !byHand.isAbsent())
        canSelectTar = byHand.looselyEquals(true);
    take(TypeArea, row["范围"]);
    take(needClose, row["距离"]);
    take(TypeAtk, row["属性"]);
    take(Atk, row["攻击"]);
    take(AtkP, row["攻击P"]);
    if (!row["真实伤害"].isAbsent()) // Even false says so.
        isTruthHurt = true;
    take(buffTempID, row["临时buff"]);
    take(tarBuff, row["目标buff"]);
    take(tarBuffPer, row["目标buff概率"]);
    take(tarScenceBuff, row["目标场景buff"]);
    take(tarScenceBuffPer, row["目标场景buff概率"]);
    take(selfBuff, row["自身buff"]);
    take(selfBuffPer, row["自身buff概率"]);
    take(pureHP, row["治疗hp"]);
    take(pureMP, row["治疗mp"]);
    take(pureRecoverBuff, row["解除异常"]);
    take(canToDead, row["对死亡"]);
    take(TypeAni, row["动画类型"]);
    take(swfSelf, row["swfSelf"]);
    take(urlSelf, row["urlSelf"]);
    take(urlSelfG, row["urlSelfG"]);
    take(swfHitLight, row["击打光效swf"]);
    take(urlHitLight, row["击打光效"]);
    take(Fly_swf, row["Fly_swf"]);
    take(Fly_url, row["Fly_url"]);
    take(Fly_x0, row["Fly_x0"]);
    take(Fly_y0, row["Fly_y0"]);
    take(Fly_spd, row["Fly_spd"]);
    take(Ani_swf, row["Ani_swf"]);
    take(Ani_url, row["Ani_url"]);
    take(Ani_urlG, row["Ani_urlG"]);
    take(Ani_hurtFrame, row["Ani_hurtFrame"]);
    if (const Value frames = row["攻击帧"]; !frames.isAbsent())
        Arr_AtkFrame = frames.as<List>() ? Ref<List>(frames.as<List>()) : list({ frames });
    if (const Value inner = row["里技能"]; !inner.isAbsent())
        skillInside = Skills::creatSkillF(Role, inner, Lv);
    take(Dic_Values, row["特殊属性"]);
}

void Fight_Action_SkillDefault::takeSounds(const Value& row)
{
    take(soundFrame, row["音效帧"]);
    take(soundName, row["音效名"]);
    take(soundHit, row["击中音效"]);
}

void Fight_Action_SkillDefault::setURL()
{
    url = "skill" + ID.toText();
    if (Role)
        take(url, Role->row()["Action"]["特殊"][ID]);
}

// Choosing it

Made<Fight_Action_SkillDefault> Fight_Action_SkillDefault::inside() const
{
    return skillInside && Role->value(attr::变身) > 0 ? skillInside : nullptr;
}

void Fight_Action_SkillDefault::coolDown()
{
    --countCD;
    if (skillInside)
        skillInside.call<&Fight_Action_SkillDefault::coolDown>();
}

int Fight_Action_SkillDefault::amountOf(const Value& amount) const
{
    return amount.isText() ? toInt32(Role->value(attr::hpMax) * leadingNumber(amount.view()) / 100) : amount.integer();
}

bool Fight_Action_SkillDefault::canUse()
{
    if (isShield || countCD > 0)
        return false;
    if (const Value allowed = Role->get属性(attr::沉默, false);
        allowed.as<List>() && allowed.as<List>()->indexOf(ID) < 0)
        return false;
    const auto affords = [this](const Value& name, const Value& amount) {
        return Role->get属性(name.to<Key>()).number() >= amountOf(amount);
    };
    if (const auto* names = costValue.as<List>()) {
        for (int index = 0; index < names->length(); ++index)
            if (!affords(names->at(index), cost[index]))
                return false;
    } else if (!costValue.isAbsent() && !affords(costValue, cost)) {
        return false;
    }
    if (dependValue == "hp比例")
        return Role->get属性(attr::hp).number() / Role->get属性(attr::hpMax).number() >= dependValueNum;
    return !dependValue || Role->get属性(dependValue).number() >= dependValueNum;
}

std::vector<Fight_Role*> Fight_Action_SkillDefault::targetCamp() const
{
    const int camp = isAttack() ? 3 - Role->camp : Role->camp;
    std::vector<Fight_Role*> bySlot(8);
    for (const Ref<Fight_Role>& one : Role->fight->fighters())
        if (one->camp == camp && one->Position > 0 && one->Position < 8)
            bySlot[static_cast<std::size_t>(one->Position)] = one.get();
    return bySlot;
}

int Fight_Action_SkillDefault::getMinTar(const Value& given)
{
    Slots order;
    for (const auto& [index, slot] : entriesOf(given))
        order.push_back(slot.integer());
    if (order.empty())
        order = areas::nearestFirst(isAttack(), Role->Position);
    const std::vector<Fight_Role*> camp = targetCamp();
    for (const int slot : order)
        if (slot > 0 && slot < 8 && camp[static_cast<std::size_t>(slot)]
            && !camp[static_cast<std::size_t>(slot)]->isDead)
            return slot;
    return order.front();
}

int Fight_Action_SkillDefault::mostBadBuffs() const
{
    std::size_t most = 0;
    Slots slots;
    for (const Fight_Role* one : targetCamp()) {
        if (!one)
            continue;
        const std::size_t count = one->badBuffs(true).size();
        if (count > most)
            slots.clear();
        most = std::max(most, count);
        if (count == most)
            slots.push_back(one->Position);
    }
    return slots.empty() ? 0 : slots[static_cast<std::size_t>(Random::below(static_cast<int>(slots.size())))];
}

static Slots slotsOf(const Ref<List>& given)
{
    Slots slots;
    for (const Value& slot : given->items)
        slots.push_back(slot.integer());
    return slots;
}

static Ref<List> listOf(const Slots& slots)
{
    const Ref<List> result = list();
    for (const int slot : slots)
        result->add(slot);
    return result;
}

Ref<List> Fight_Action_SkillDefault::getCanAtkArea()
{
    const Fight& fight = *Role->fight;
    const int camp = isAttack() ? 3 - Role->camp : Role->camp;
    const areas::Question question = {
        .kind = TypeArea,
        .userSlot = Role->Position,
        .nearest = getMinTar(),
        .back = [&] { return slotsOf(fight.getBackPos(camp)); },
        .middle = [&] { return slotsOf(fight.getMiddlePos(camp)); },
        .nearestFromMiddle =
            [&] {
                return getMinTar(listOf(areas::middleFirst(Role->Position, slotsOf(fight.getFrontPos(camp)),
                    slotsOf(fight.getMiddlePos(camp)), slotsOf(fight.getBackPos(camp)))));
            },
        .mostBadBuffs = [this] { return mostBadBuffs(); },
    };
    const std::vector<Slots> found = canSelectTar ? areas::byHand(question) : areas::automatic(question);
    if (found.empty())
        AlertSmall::showF("未处理的范围！！" + TypeArea.text());
    const Ref<List> result = list();
    for (const Slots& area : found)
        result->add(listOf(area));
    return result;
}

Text Fight_Action_SkillDefault::getIconURL() const
{
    const Made<Fight_Action_SkillDefault> inner = Role ? inside() : nullptr;
    return inner ? inner.call<&Fight_Action_SkillDefault::getIconURL>() : "img_SIco_" + ID.toText();
}

Text Fight_Action_SkillDefault::getShownName() const
{
    const Made<Fight_Action_SkillDefault> inner = inside();
    return inner ? compiled(inner)->Name : Name;
}

void Fight_Action_SkillDefault::addIconSpr(const Value& slot)
{
    destroy(m_icon);
    if (slot.isAbsent())
        return;
    isShield = false;
    isShield = !canUse();
    m_icon = make<Fight_SkillIcon>(slot.to<Ref<Container>>(), this);
}

// Using it

void Fight_Action_SkillDefault::resetF()
{
    if (cd > 0)
        countCD = cd + 1; // His next turn takes one off before he can choose.
    if (const Made<Fight_Action_SkillDefault> inner = inside())
        return inner.call<&Fight_Action_SkillDefault::resetF>();
    isEnd = isBreak = false;
    Arr_hit = list();
    const Ref<Fight_Action_SkillDefault> kept = this;
    for (const auto& [index, id] : entriesOf(buffTempID.as<List>() ? buffTempID : Value(list({ buffTempID }))))
        if (!id.isAbsent())
            if (const Made<Fight_Buff> buff = Role->layBuff(id, Role))
                buffTemp.push_back(buff);
    aniController->resetF(); // Before he pays: the price may be his last life, and then he strikes nobody.
    if (const auto* names = costValue.as<List>())
        for (int index = 0; index < names->length(); ++index)
            pay(names->at(index), cost[index]);
    else if (!costValue.isAbsent())
        pay(costValue, cost);
}

void Fight_Action_SkillDefault::pay(const Value& name, const Value& amount)
{
    if (name == "hp" && amount.isText())
        Role->beHurtF(amountOf(amount), 0);
    else
        Role->change属性(name.to<Key>(), -amount.integer());
}

void Fight_Action_SkillDefault::enterF()
{
    if (const Made<Fight_Action_SkillDefault> inner = inside())
        return inner.call<&Fight_Action_SkillDefault::enterF>();
    aniController->enterF();
}

void Fight_Action_SkillDefault::breakF()
{
    if (const Made<Fight_Action_SkillDefault> inner = inside())
        return inner.call<&Fight_Action_SkillDefault::breakF>();
    for (const Made<Fight_Buff>& buff : std::exchange(buffTemp, {}))
        buff.call<&Fight_Buff::destroyF>();
    destroy(m_icon);
}

bool Fight_Action_SkillDefault::canDead()
{
    if (const Made<Fight_Action_SkillDefault> inner = inside())
        return inner.call<&Fight_Action_SkillDefault::canDead>();
    aniController->onEndByFource();
    return false;
}

void Fight_Action_SkillDefault::checkAtkF()
{
    if (const Made<Fight_Action_SkillDefault> inner = inside())
        return inner.call<&Fight_Action_SkillDefault::checkAtkF>();
    if (!Role->nowTars)
        return;
    if (TypeAni == Skills::TypeAni_movieClip && TypeArea == Skills::TypeArea_All && Role->fight->stage().isLit())
        return onCreatAnimc(Role->nowTars);
    Ref<List> targets = chooseTargets(Role->nowTars);
    if (isAttack())
        targets = narrowedByTaunt(targets);
    const int struckBefore = Arr_hit->length();
    for (const Value& target : std::vector(targets->items)) {
        if (isAttack() && isBreak)
            break;
        if (const Ref<Fight_Role> one = target.as<Fight_Role>())
            strike(one.get());
    }
    if (soundHit && Role && Arr_hit->length() > struckBefore)
        Role->fight->stage().playSound(soundHit);
}

void Fight_Action_SkillDefault::strike(Fight_Role* target)
{
    if (TypeAni == Skills::TypeAni_movieClip)
        onCreatAnimc(target);
    else if (!isAttack())
        self().call<&Fight_Action_SkillDefault::onPureTarF>(target);
    else if (TypeAni == Skills::TypeAni_Fly)
        onCreatFlyObj(target);
    else
        self().call<&Fight_Action_SkillDefault::onAtkTarF>(target);
}

void Fight_Action_SkillDefault::onCreatFlyObj(Fight_Role* target)
{
    if (!Role->fight->stage().fly(*this, *target))
        self().call<&Fight_Action_SkillDefault::onAtkTarF>(target);
}

void Fight_Action_SkillDefault::onCreatAnimc(const Value& targets)
{
    if (Role->fight->stage().playEffect(*this, targets))
        return;
    for (const auto& [index, target] : entriesOf(targets.as<List>() ? targets : Value(list({ targets }))))
        if (isAttack())
            self().call<&Fight_Action_SkillDefault::onAtkTarF>(target.as<Fight_Role>());
        else
            self().call<&Fight_Action_SkillDefault::onPureTarF>(target.as<Fight_Role>());
}

void Fight_Action_SkillDefault::onCreatHitLight(Fight_Role* target) { Role->fight->stage().onStruck(*this, *target); }

// The one of those alive for whom `worth` is the highest.
static Ref<List> best(const Ref<List>& from, double least, const std::function<double(Fight_Role&)>& worth)
{
    Value found;
    for (const Value& one : from->items)
        if (auto* fighter = one.as<Fight_Role>(); fighter && !fighter->isDead)
            if (const double value = worth(*fighter); value > least) {
                least = value;
                found = one;
            }
    return found.isAbsent() ? list() : list({ found });
}

Ref<List> Fight_Action_SkillDefault::chooseTargets(const Ref<List>& from)
{
    if (TypeArea == Skills::TypeArea_Radom)
        return self().call<&Fight_Action_SkillDefault::onGetRandomTars>(from);
    if (TypeArea == Skills::TypeArea_MinHp)
        return best(from, -INFINITY, [](Fight_Role& one) { return -one.get属性(attr::hp).number(); });
    if (TypeArea == Skills::TypeArea_MinHpPer)
        return best(from, -INFINITY,
            [](Fight_Role& one) { return -one.get属性(attr::hp).number() / one.get属性(attr::hpMax).number(); });
    if (TypeArea == Skills::TypeArea_MaxAtkPhy)
        return best(from, 0, [](Fight_Role& one) { return one.get属性(attr::物攻).number(); });
    if (TypeArea == Skills::TypeArea_MaxAtkMag)
        return best(from, 0, [](Fight_Role& one) { return one.get属性(attr::魔攻).number(); });
    return from;
}

Ref<List> Fight_Action_SkillDefault::narrowedByTaunt(const Ref<List>& targets)
{
    for (const Value& target : std::vector(targets->items)) {
        auto* one = target.as<Fight_Role>();
        if (!one)
            continue;
        one->checkBuffF(SData_Buff::BuffCheckType_被击前);
        if (!one->isMarked(mark::唯一))
            continue;
        const Ref<List> alone = list({ target });
        if (targets == Role->nowTars) // Later blows of this use aim at him, too.
            Role->nowTars = alone;
        return alone;
    }
    return targets;
}

Ref<List> Fight_Action_SkillDefault::onGetRandomTars(const Ref<List>& from)
{
    if (const Made<Fight_Action_SkillDefault> inner = inside())
        return inner.call<&Fight_Action_SkillDefault::onGetRandomTars>(from);
    const std::size_t wanted = static_cast<std::size_t>(std::max(0, Dic_Values["攻击人数"].integer()));
    const auto takeAny = [](std::vector<Value>& pool, bool removes) {
        const auto place = pool.begin() + Random::below(static_cast<int>(pool.size()));
        const Value taken = *place;
        if (removes)
            pool.erase(place);
        return taken;
    };
    const Ref<List> chosen = list();
    for (const Value& one : std::vector(from->items))
        if (auto* fighter = one.as<Fight_Role>(); fighter && !fighter->isDead) {
            fighter->checkBuffF(SData_Buff::BuffCheckType_Random);
            if (fighter->isMarked(mark::选中) || fighter->isMarked(mark::唯一))
                chosen->add(one);
        }
    while (chosen->items.size() > wanted)
        takeAny(chosen->items, true);
    const Value repeats = Dic_Values["重复"];
    const bool isOnce = !repeats.isAbsent() && !repeats;
    std::vector<Value> pool = from->items;
    if (isOnce)
        std::erase_if(pool, [&](const Value& one) { return chosen->indexOf(one) >= 0; });
    while (!pool.empty() && chosen->items.size() < wanted)
        chosen->add(takeAny(pool, isOnce));
    return chosen;
}

void Fight_Action_SkillDefault::onWaiteFlyEndF()
{
    if (!Role->fight->stage().isFlying())
        return Role->fight->later(
            5, whileAlive(this, [this] { self().call<&Fight_Action_SkillDefault::onAniEndF>(); }));
    Role->fight->events->addListenerF(
        "飞行全部结束", whileAlive(this, [this] { self().call<&Fight_Action_SkillDefault::onAniEndF>(); }), {}, true);
}

void Fight_Action_SkillDefault::onAniEndF() { end(); }

void Fight_Action_SkillDefault::end()
{
    if (!Role || std::exchange(isEnd, true))
        return;
    const Ref<Fight_Role> user = Role;
    user->checkBuffF(SData_Buff::BuffCheckType_攻击后, Arr_hit);
    self().call<&Fight_Action_SkillDefault::onAddBuffToTar>(user.get(), selfBuffPer, selfBuff, Value(Arr_hit));
    m_report = nullptr;
    user->onActionEnd();
}

// One blow

void Fight_Action_SkillDefault::onAtkTarF(Fight_Role* given)
{
    const Ref<Fight_Role> target = given;
    if (!Role || !target || target->isDead)
        return;
    openReport(*target);
    const Value info = dodges(*target) ? Value() : hit(*target);
    stealLife(info);
    rememberHit(*target, info);
    onAddBuffToTar(given, tarBuffPer, tarBuff, info);
    onAddBuffToTar(given, tarScenceBuffPer, tarScenceBuff, info);
    if (info["伤害"].number() > 0)
        onAddBuffToTar(given, 100, Role->tmpDicBuffEffect->get(mark::额外buff), info);
    sendReport();
}

bool Fight_Action_SkillDefault::dodges(Fight_Role& target)
{
    const int aim = Role->value(attr::命中);
    const int dodge = toInt32(target.get属性(attr::闪避).number() + target.get属性(attr::闪避2).number());
    const int roll = Random::below(100);
    if (roll <= aim - dodge)
        return false;
    note("是否闪避", true);
    note("随机数", roll);
    note("命中率", aim);
    note("闪避率", dodge);
    Role->fight->stage().showNumber(target, record({ { "闪避", true } }));
    target.checkBuffF(SData_Buff::BuffCheckType_被击后, record());
    return true;
}

Value Fight_Action_SkillDefault::hit(Fight_Role& target)
{
    const Damage attack = self().call<&Fight_Action_SkillDefault::getRoleAtkToTar>(&target);
    const Blow blow
        = self().call<&Fight_Action_SkillDefault::getBaseHurtToTar>(attack.physical, attack.magic, &target, true);
    target.checkBuffF(SData_Buff::BuffCheckType_被击后,
        record({ { "hp", blow.reduced.sum() }, { "物理", blow.reduced.physical }, { "魔法", blow.reduced.magic },
            { "暴击", blow.isCritical }, { "from", Role } }));
    if (target.isMarked(mark::中断技能) && Type != Skills::TypeSkill_Pure)
        isBreak = true;
    const Damage dealt = blow.reduced.afterBuffs(target.tmpDicBuffEffect->get(mark::伤害减免));
    if (m_report) {
        note("理论伤害", attack.record());
        note("防御后伤害", blow.defended.record());
        note("是否暴击", blow.isCritical);
        note("减免后伤害", blow.reduced.record());
        note("最终伤害", dealt.record());
    }
    target.beHurtF(dealt.physical, dealt.magic, blow.isCritical, Role);
    onCreatHitLight(&target);
    return record({ { "伤害", dealt.sum() }, { "暴击", blow.isCritical } });
}

Damage Fight_Action_SkillDefault::getRoleAtkToTar(Fight_Role* target)
{
    Role->checkBuffF(SData_Buff::BuffCheckType_攻击前, target);
    const double share = AtkP * 0.01;
    Damage attack;
    if (TypeAtk == Skills::TypeAtk_Physics)
        attack = { toInt32(Role->value(attr::物攻) * share), Role->value(attr::武器魔攻) };
    else if (TypeAtk == Skills::TypeAtk_Magic)
        attack = { Role->value(attr::武器物攻), toInt32(Role->value(attr::魔攻) * share) };
    else if (TypeAtk == Skills::TypeAtk_PhyMag)
        attack = { toInt32(Role->value(attr::物攻) * share), toInt32(Role->value(attr::魔攻) * share) };
    const double both = Role->value(attr::伤害加成);
    return attack.raised(Role->value(attr::物攻加成), Role->value(attr::魔攻加成)).raised(both, both);
}

Blow Fight_Action_SkillDefault::getBaseHurtToTar(int physical, int magic, Fight_Role* target, bool needCritical)
{
    Blow blow{ .attack = { physical, magic } };
    blow.defended = isTruthHurt ? blow.attack : blow.attack.afterDefence(*target);
    blow.reduced = blow.defended;
    const int chance = toInt32(Role->get属性(attr::暴击率).number() + Role->get属性(attr::暴击率2).number());
    if ((!isTruthHurt || needCritical) && Random::next() * 100 < chance) {
        const int strength = Role->value(attr::暴击值);
        blow.isCritical = true;
        blow.reduced = blow.reduced.times((strength ? strength : 150) * 0.01);
    }
    if (!isTruthHurt)
        blow.reduced = blow.reduced.afterReductions(*target);
    if (const Value* before = hitOf(*target))
        blow.reduced = blow.reduced.afterRepeats((*before)["time"].integer(), orZero(Dic_Values["重复衰减"]));
    return blow;
}

void Fight_Action_SkillDefault::stealLife(const Value& info)
{
    const int share = Role->value(attr::吸血);
    if (share <= 0 || info["伤害"].number() <= 0)
        return;
    int stolen = toInt32(info["伤害"].number() * share * 0.01);
    if (const double more = Role->value(attr::吸血加成); more > 0)
        stolen = toInt32(stolen + more * stolen * 0.01);
    Role->bePureF(stolen);
}

Value* Fight_Action_SkillDefault::hitOf(const Fight_Role& target) const
{
    for (Value& one : Arr_hit->items)
        if (one["id"] == target.ID)
            return &one;
    return nullptr;
}

void Fight_Action_SkillDefault::rememberHit(const Fight_Role& target, const Value& info)
{
    if (const Value* before = hitOf(target))
        before->set("time", (*before)["time"].integer() + 1);
    else
        Arr_hit->add(record({ { "id", target.ID }, { "info", info }, { "time", 1 } }));
}

void Fight_Action_SkillDefault::onAddBuffToTar(
    Fight_Role* target, const Value& chance, const Value& ids, const Value& info)
{
    if (ids.isAbsent() || !target || target->isDead)
        return;
    const int roll = Random::below(100);
    const bool hasChance = chance.isNumber() && chance.number() > 0;
    if (roll > (hasChance ? chance.number() : Role->value(attr::技能命中) - target->value(attr::技能抵抗)))
        return;
    if (!ids.as<List>())
        return addOneBuffToTar(ids, target, info);
    for (const auto& [index, id] : entriesOf(ids))
        addOneBuffToTar(id, target, info);
}

void Fight_Action_SkillDefault::addOneBuffToTar(const Value& id, Fight_Role* target, const Value& info)
{
    if (target->layBuff(id, Role, info))
        noteBuff("添加buff", id);
}

// One heal

void Fight_Action_SkillDefault::onPureTarF(Fight_Role* given)
{
    const Ref<Fight_Role> target = given;
    if (!Role || !target)
        return;
    openReport(*target);
    onAddBuffToTar(given, tarBuffPer, tarBuff, nullptr);
    const double byLife = orZero(Dic_Values["hp百分比"]);
    const int amount
        = toInt32((byLife != 0 ? byLife * Role->value(attr::hpMax) : pureHP * Role->value(attr::魔攻)) * 0.01);
    target->bePureF(amount, Role);
    note("恢复hp", amount);
    if (pureRecoverBuff > 0)
        target->dispel(Role->value(attr::技能命中), [this](const Text& name) { noteBuff("解除异常buff", name); });
    sendReport();
    onCreatHitLight(given);
}

// The log

void Fight_Action_SkillDefault::openReport(const Fight_Role& target)
{
    if (!Role->fight->onReport)
        return;
    m_report = record({ { "攻击方", fight_log::sectionOf(*Role) }, { "释放技能", Name },
        { "被击方", fight_log::sectionOf(target) } });
}

void Fight_Action_SkillDefault::note(const char* what, const Value& value)
{
    if (m_report)
        m_report->set(what, value);
}

void Fight_Action_SkillDefault::noteBuff(const char* what, const Value& value)
{
    if (!m_report)
        return;
    if (!m_report->has(what))
        m_report->set(what, list());
    m_report->get(what).as<List>()->add(value);
}

void Fight_Action_SkillDefault::sendReport()
{
    if (const Ref<Map> report = std::exchange(m_report, nullptr))
        Role->fight->onReport(report);
}

void Fight_Action_SkillDefault::sendNetFightInfo(const Value& record) { fight_log::send(record); }
