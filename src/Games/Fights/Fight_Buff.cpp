/*
 * Carries one status effect in a fight from its data row to its end. Construction copies the row
 * and, if the buff is accepted, attaches it to its holder or to the scene. Named moments then pass
 * through checkF, and those that meet the buff's conditions reach onEffectF, which changes the
 * holder or leaves marks in tmpDicBuffEffect. Round calls count lastRounds down to an end or an
 * explosion, and frame calls play that explosion out. Attribute gains are recorded in
 * haveChangedValues so that endF can return them while Role is still set; destroyF then clears the
 * role pointers.
 */
#include "Games/Fights/Fight_Buff.h"

#include "Games/Fights/Fight.h"
#include "Games/Fights/Fight_BuffPictures.h"
#include "Games/Fights/damage.h"
#include "Games/Fights/fight_words.h"
#include "Games/Models/records.h"
#include "StaticDatas/SData_Buff.h"
#include "StaticDatas/SData_Skills.h"
#include "object/random.h"
#include "object/serial.h"
#include "shell/Config.h"
#include "shell/MainManager.h"
#include "shell/Tool_ObjUtils.h"
#include "shell/warn.h"
#include "ui/MyView/MyMC.h"

REFLECT(Fight_Buff, Object, initByDic, checkCanCreat, onCheckSameBuff, onSuperpose, onStartF, checkF, onEffectF,
    onChangeValues, onPureTarF, onRoundF, onScenceRoundF, enterF, onShowIconF, onRemoveIconF, readonly(icon),
    onShowActAni, onScenceBuffEnterF, onRoleDeadF, endF, onAtkTarF, atkTarReal, ID, Name, strIntro, isBad, isScence,
    TypeCreat, TypeLast, TypeCheckTime, TypeEffect, TypeSuperpose, TypeAct, TypeActNeed, lastRounds, costValueName,
    costValueNum, costIsFouce, dicSpeValues, fromRole, Role, end, pause, dic_values, haveChangedValues, arrTypeAct,
    URL_Icon, URL_Mc, URL_McEnd, TypeAniPosition, URL_McG, URL_McGEnd, TypeAniPositionG, URL_生效Mc, URL_生效McG,
    生效Mc位置, 生效Mc位置G, pictures, boomSwf, boomUrl, TypeAtk, TypeArea, atkP0, atkM0, hitRadio, Ani_hurtFrame,
    mcBoom, isBooming);

using Buffs = SData_Buff;

// Laying

Fight_Buff::Fight_Buff() = default;
Fight_Buff::~Fight_Buff() = default;

void Fight_Buff::construct(Fight_Role* holder, const Value& row, Fight_Role* from, const Value& info)
{
    Role = holder;
    fromRole = from;
    readRow(row);
    // Read after the row so that it wins over the row's own duration. The entry is taken out of
    // the map, so a later buff given the same map uses its own row's rounds.
    if (const Value rounds = info["持续回合"]; rounds && info.as<Map>()) {
        lastRounds = rounds.integer();
        info.as<Map>()->remove("持续回合");
    }
    // Must come before attach, which already runs the start check.
    if (TypeEffect == Buffs::TypeEffect_boom && !dicSpeValues.isAbsent())
        loadBomb();
    if (!Role)
        return;
    // A refused buff is left with a null Role, which many of the later methods test before they
    // act.
    if (checkCanCreat(info))
        attach();
    else
        Role = nullptr;
}

void Fight_Buff::readRow(const Value& row)
{
    ID = row["ID"];
    take(Name, row["Name"]);
    take(strIntro, row["介绍"]);
    take(isBad, row["异常状态"]);
    isScence = row["场景buff"] == true;
    take(TypeCreat, row["生成条件"]);
    take(TypeLast, row["持续方式"]);
    take(TypeAct, row["生效条件"]);
    take(TypeActNeed, row["条件目标"]);
    take(TypeCheckTime, row["生效时间"]);
    take(TypeEffect, row["生效方式"]);
    take(lastRounds, row["持续回合"]);
    take(TypeSuperpose, row["叠加"]);
    take(URL_Icon, row["图标"]);
    if (!row["消耗属性名"].isAbsent()) {
        costValueName = row["消耗属性名"].text();
        costValueNum = row["消耗属性量"].integer();
        costIsFouce = row["消耗强制"] == true;
    }
    if (!row["动画"].isAbsent() || !row["动画G"].isAbsent()) {
        take(URL_Mc, row["动画"]);
        take(URL_McEnd, row["动画end"]);
        take(TypeAniPosition, row["动画坐标"]);
        take(URL_McG, row["动画G"]);
        take(URL_McGEnd, row["动画Gend"]);
        take(TypeAniPositionG, row["动画坐标G"]);
    }
    take(URL_生效Mc, row["URL_生效Mc"]);
    take(URL_生效McG, row["URL_生效McG"]);
    take(生效Mc位置, row["生效Mc位置"]);
    take(生效Mc位置G, row["生效Mc位置G"]);
    // "a+b" becomes two conditions, and checkF wants both. With a single condition arrTypeAct
    // stays null and TypeAct is tested directly.
    if (TypeAct.view().find('+') != std::string_view::npos)
        arrTypeAct = TypeAct.characters()->split("+");
    dic_values = record();
    for (const auto& [name, value] : entriesOf(row["属性"]))
        dic_values->set(name, value);
    // Copied because payCost writes 生效 into it; a shared row would carry that flag over to other
    // buffs.
    if (const Value special = row["特殊"]; !special.isAbsent())
        dicSpeValues = deepCopy(special);
}

// The start check comes last, when the buff has already been handed to its holder or scene. The
// local reference keeps the object alive meanwhile.
void Fight_Buff::attach()
{
    const Ref<Object> self = this;
    Role->fight->stage().onBuff(*this);
    if (isScence)
        Role->fight->addScenceBuff(self);
    else
        Role->addBuff(self);
    onStartF();
}

// Sets members by their reflected names. A name that is unknown or has no setter is warned about
// and skipped, and the remaining fields are still applied.
void Fight_Buff::initByDic(const Value& fields)
{
    for (const auto& [name, value] : entriesOf(fields)) {
        const Member* field = objectClass().find(name.toText());
        if (field && field->set)
            field->set(this, value);
        else
            warn({ Name + "：buff修改属性错误：" + name.toText() });
    }
}

bool Fight_Buff::checkCanCreat(const Value& info)
{
    // Even when this refuses the new buff, onCheckSameBuff may already have lengthened the one
    // that is held.
    if (!onCheckSameBuff() || (TypeCreat == Buffs::TypeCreat_hit && info.isAbsent()))
        return false;
    // Buffs already held get their turn first, since their effects may leave the mark that the
    // next line reads.
    Role->checkBuffF(Buffs::BuffCheckType_otherBuff, Name);
    return !Role->isMarked(mark::buff抵抗);
}

// Duplicates are judged by ID, and just for the need and only modes. Both refuse the newcomer, but
// need first lets it pass on its rounds. Scene buffs and other modes may repeat freely.
bool Fight_Buff::onCheckSameBuff()
{
    if (isScence || (TypeSuperpose != Buffs::TypeSuperpose_need && TypeSuperpose != Buffs::TypeSuperpose_only))
        return true;
    for (const Made<Fight_Buff>& held : Role->buffs)
        if (compiled(held)->ID == ID) {
            if (TypeSuperpose == Buffs::TypeSuperpose_need)
                onSuperpose(compiled(held));
            return false;
        }
    return true;
}

// Rounds are raised to the longer of the two, not summed: 5 over a held 2 gives 5, while 1 over a
// held 2 changes nothing.
void Fight_Buff::onSuperpose(Fight_Buff* held)
{
    if (TypeLast != Buffs::TypeLast_rounds || lastRounds <= held->lastRounds)
        return;
    held->lastRounds = lastRounds;
    held->onShowIconF();
}

void Fight_Buff::onStartF() { checkF(Buffs::BuffCheckType_BuffStart, nullptr); }

// Checks

void Fight_Buff::checkF(const Key& key, const Value& info)
{
    // A buff answers to one moment, its TypeCheckTime. 生效 is false after a round in which payCost
    // could not pay, which mutes the buff without ending it.
    if (key != TypeCheckTime || end || pause || dicSpeValues["生效"] == false)
        return;
    if (key == Buffs::BuffCheckType_SelectTar && !isTargetOf(info))
        return;
    if (!arrTypeAct && !holds(TypeAct, info))
        return;
    // Parts are tested from left to right up to the first failure, so a random part draws a number
    // only if those before it held.
    if (arrTypeAct)
        for (const Value& condition : arrTypeAct->items)
            if (!holds(condition.text(), info))
                return;
    onEffectF(key, info);
}

// The chosen target arrives as an ID. With "from" it must be the role that laid the buff, and if
// there is no such role any target passes.
bool Fight_Buff::isTargetOf(const Value& chosen) const
{
    const Value wanted = dicSpeValues["目标"];
    if (wanted.isAbsent())
        return true;
    return wanted == "from" ? !fromRole || fromRole->ID.looselyEquals(chosen) : wanted.looselyEquals(chosen);
}

bool Fight_Buff::holds(const Text& condition, const Value& info) const
{
    const Key word = condition;
    if (word == Buffs::TypeAct_always || word == Buffs::TypeAct_Cost)
        return true;
    // 概率 is compared with the draw itself, so 0.3 means three times in ten, whereas 反弹概率 in
    // strikeBack is on a scale of 100.
    if (word == Buffs::TypeAct_random) {
        const Value chance = dicSpeValues["概率"];
        return chance.isAbsent() || Random::next() <= chance.number();
    }
    // The three row words need a role in info but test where the holder stands; actOnRow tests the
    // passed role's row instead.
    Fight_Role* const passed = info.as<Fight_Role>();
    if (word == Buffs::TypeAct_isFront)
        return passed && Role->isFront();
    if (word == Buffs::TypeAct_isMiddle)
        return passed && Role->isMiddle();
    if (word == Buffs::TypeAct_isBack)
        return passed && Role->isBack();

    // TypeActNeed turns the remaining tests on the holder; without it they look at the role passed
    // in. A dead or missing role fails them.
    Fight_Role* const tested = TypeActNeed ? Role : passed;
    if (!tested || tested->isDead)
        return false;
    if (word == Buffs::TypeAct_haveBadBuff)
        return passed && !tested->badBuffs(false).empty();
    if (word == Buffs::TypeAct_haveOneBuff)
        return std::ranges::any_of(tested->buffs, [&](const Made<Fight_Buff>& buff) {
            return !compiled(buff)->end && compiled(buff)->Name == dicSpeValues["buffname"].text();
        });
    // Text is a percentage and a number is plain hp. For "30%", 123 of 400 hp gives 30.75, cut to
    // 30, and holds; 150 of 400 gives 37 and does not.
    if (word == Buffs::TypeAct_isLowHp) {
        const Value most = dicSpeValues["hp"];
        const double hp = tested->get属性(attr::hp).number();
        return most.isText()
            ? toInt32(100 * hp / tested->get属性(attr::hpMax).number()) <= stringToNumber(most.text().slice(0, -1))
            : hp <= orZero(most);
    }
    // An unknown word never holds, so a buff that needs it has no effect.
    return false;
}

// Effects

void Fight_Buff::onEffectF(const Key&, const Value& info)
{
    // A branch that returns early also skips the animation at the end of this method; the others
    // fall through to it.
    const auto say = [this](const Key& mark) { Role->tmpDicBuffEffect->set(mark, true); };
    if (TypeEffect == Buffs::TypeEffect_valuesAdd) {
        // Stops the gains from piling up at repeated checks. A row that changes nothing but hp消耗
        // leaves no record, so it does act again each time.
        if (haveChangedValues)
            return;
        onChangeValues("增加");
    } else if (TypeEffect == Buffs::TypeEffect_valuesChange) {
        for (const auto& [name, value] : *dic_values)
            Role->tmpDicBuffEffect->set(name, value);
    } else if (TypeEffect == Buffs::TypeEffect_valuesAddTemp) {
        if (dic_values->size() == 0)
            return;
        for (const auto& [name, value] : *dic_values)
            Role->changeTemp属性(name.text(), amountOf(name.text(), value));
    } else if (TypeEffect == Buffs::TypeEffect_recoverl) {
        onPureTarF(Role);
    } else if (TypeEffect == Buffs::TypeEffect_stop) {
        say(mark::无法行动);
    } else if (TypeEffect == Buffs::TypeEffect_breakSkill) {
        say(mark::中断技能);
    } else if (TypeEffect == Buffs::TypeEffect_cannotBeTar) {
        say(mark::无法选择);
    } else if (TypeEffect == Buffs::TypeEffect_Silence) {
        Role->change属性(attr::沉默, dicSpeValues["允许"], true);
    } else if (TypeEffect == Buffs::TypeEffect_newBuff) {
        Role->tmpDicBuffEffect->set(mark::额外buff, dicSpeValues["额外buff"]);
    } else if (TypeEffect == Buffs::TypeEffect_hurtLess) {
        reduceHurt();
    } else if (TypeEffect == Buffs::TypeEffect_moreActOneTime) {
        if (Role->haveMoreAction)
            return;
        say(mark::额外行动);
    } else if (TypeEffect == Buffs::TypeEffect_backHurt) {
        if (!strikeBack(info))
            return;
    } else if (TypeEffect == Buffs::TypeEffect_moreToFront) {
        if (!actOnRow(info, &Fight_Role::isFront))
            return;
    } else if (TypeEffect == Buffs::TypeEffect_moreToMiddle) {
        if (!actOnRow(info, &Fight_Role::isMiddle))
            return;
    } else if (TypeEffect == Buffs::TypeEffect_moreToBack) {
        if (!actOnRow(info, &Fight_Role::isBack))
            return;
    }
    // Role is tested again because the effect may have led to destroyF, which clears it.
    if (Role && (URL_生效Mc || URL_生效McG))
        Role->onShowBuffActAni(this);
}

// The row is the target's, but the gain goes to the holder, once. True means the check was taken
// up, even if the target stands in another row.
bool Fight_Buff::actOnRow(const Value& info, bool (Fight_Role::*stands)() const)
{
    const auto* target = info.as<Fight_Role>();
    if (!target || haveChangedValues)
        return false;
    if ((target->*stands)())
        onChangeValues("增加");
    return true;
}

void Fight_Buff::onChangeValues(const Text& kind)
{
    if (!Role)
        return;
    if (kind == "增加" && !haveChangedValues) {
        for (const auto& [name, value] : *dic_values)
            add(name.text(), value);
    } else if (kind == "减少" && haveChangedValues) {
        // The record is detached before anything is returned, so a second call finds nothing to
        // take back. 怒气 is left out: the holder keeps what was gained.
        const Ref<Map> had = std::exchange(haveChangedValues, nullptr);
        for (const auto& [name, added] : *had)
            if (name != attr::怒气.text())
                Role->takeBack(name.text(), added.number());
    }
}

// 生命 and hp raise the maximum, while hp消耗 touches current hp. A text amount is worked out against
// the mapped attribute, and the resulting number is what gets recorded, so later changes to the
// attribute do not alter what is returned.
void Fight_Buff::add(const Text& name, const Value& value)
{
    const Key mapped = name == "生命" || name == "hp" ? attr::hpMax : name == "hp消耗" ? attr::hp : Key(name);
    const Value amount = value.isText() ? Value(amountOf(mapped, value)) : value;
    Role->change属性(mapped, amount);
    if (mapped == attr::hp) // It is gone, and may go again at the next check.
        return Role->fight->stage().showNumber(*Role, amount);
    if (!haveChangedValues)
        haveChangedValues = record();
    // Summed because two names can map to one attribute: 生命 100 and hp 50 in the same row leave
    // 150 under hpMax.
    haveChangedValues->set(mapped.text(), orZero(haveChangedValues->get(mapped)) + amount.number());
}

// Text is read as a percentage of the holder's present attribute, with both steps cut to whole
// numbers: "15%" of 230 is 34.5 and gives 34.
int Fight_Buff::amountOf(const Key& name, const Value& value) const
{
    if (!value.isText())
        return value.integer();
    const int percent = toInt32(leadingNumber(value.view()));
    return toInt32(Role->get属性(name).number() * percent * 0.01);
}

// Shares are appended to lists, so several buffs can each contribute one. A share of 0.25 is
// stored as "25%"; a kind without a share adds nothing.
void Fight_Buff::reduceHurt()
{
    const Ref<Map>& marks = Role->tmpDicBuffEffect;
    if (marks->get(mark::伤害减免).isAbsent())
        marks->set(mark::伤害减免, record({ { "物理", list() }, { "魔法", list() } }));
    for (const char* kind : { "物理", "魔法" })
        if (const Value share = dicSpeValues["伤害减免"][kind]; share)
            marks->get(mark::伤害减免)[kind].as<List>()->add(numberToString(share.number() * 100) + "%");
}

void Fight_Buff::onPureTarF(Fight_Role* target)
{
    Config::addErrorMessage({ "buff治疗：", ID });
    // hp is a percentage of the holder's 魔攻 and goes before hp百分比, a percentage of the holder's
    // hpMax: 150 with 魔攻 80 heals 120, and 10 with hpMax 900 heals 90. With neither the amount is
    // 0, and the buff may still dispel.
    const double byStrength = dicSpeValues["hp"].number(), byLife = dicSpeValues["hp百分比"].number();
    const int amount = byStrength > 0 ? toInt32(byStrength * Role->value(attr::魔攻) * 0.01)
        : byLife > 0                  ? toInt32(byLife * Role->value(attr::hpMax) * 0.01)
                                      : 0;
    // Read before the healing, so the dispel does not depend on what bePureF does to this buff.
    const int chance = Role->value(attr::技能命中);
    const bool dispels = !dicSpeValues["解除异常"].isAbsent();
    target->bePureF(amount, Role);
    if (dispels)
        target->dispel(chance);
    Config::clearErrorMessage();
}

bool Fight_Buff::strikeBack(const Value& hit)
{
    const Ref<Fight_Role> attacker = hit["from"].as<Fight_Role>();
    if (!attacker)
        return false;
    // Without 反弹概率 the blow is returned each time.
    if (const Value chance = dicSpeValues["反弹概率"]; !chance.isAbsent() && Random::next() * 100 > chance.number())
        return false;
    // The share is a percentage of the damage in the hit, for each kind apart: 30 of 200 physical
    // sends back 60, before the attacker's own defence.
    const double share = dicSpeValues["反弹比例"].number();
    atkTarReal(
        attacker.get(), toInt32(share * hit["物理"].number() * 0.01), toInt32(share * hit["魔法"].number() * 0.01));
    return true;
}

// No hit roll is made here. onAtkTarF rolls before calling it, and returned blows land without
// one.
void Fight_Buff::atkTarReal(Fight_Role* target, int physical, int magic)
{
    const Damage damage = Damage{ physical, magic }.afterDefence(*target).afterReductions(*target);
    target->beHurtF(damage.physical, damage.magic);
}

void Fight_Buff::onShowIconF()
{
    if (Role)
        Role->fight->stage().onBuffCount(*this);
}

void Fight_Buff::onRemoveIconF()
{
    if (auto* shown = dynamic_cast<Fight_BuffPictures*>(pictures.get()))
        shown->removeIcon();
}

Value Fight_Buff::icon() const { return Fight_BuffPictures::iconOf(*this); }

void Fight_Buff::onShowActAni()
{
    if (Role && !Role->isDead)
        Role->fight->stage().onBuffAct(*this);
}

// Rounds

void Fight_Buff::onRoundF()
{
    if (end || isScence)
        return;
    // Counting comes first, so a buff that runs out or explodes in this round is not paid for.
    countDown();
    const Text cost = Buffs::TypeAct_Cost.text();
    const bool costs = arrTypeAct ? arrTypeAct->indexOf(cost) >= 0 : TypeAct == cost;
    if (!end && !isBooming && costs)
        payCost();
}

// With rounds, 2 shows 1, then 0, and ends at the third call. With delay, 2 explodes at the second
// call.
void Fight_Buff::countDown()
{
    if (TypeLast == Buffs::TypeLast_rounds) {
        if (--lastRounds < 0)
            return endF();
        onShowIconF();
    } else if (TypeLast == Buffs::TypeLast_delay) {
        if (--lastRounds == 0) {
            // Keeps the holder busy while the bomb plays. Exactly one of onBoomEndF and destroyF
            // must lower it again.
            ++Role->busy;
            return onBoomF();
        }
        onShowIconF();
    }
}

void Fight_Buff::payCost()
{
    if (dicSpeValues.isAbsent())
        dicSpeValues = record();
    const bool pays = costIsFouce || Role->value(costValueName) >= costValueNum;
    // A buff that lasts forever is muted by 生效 until a round in which it can pay; others end here.
    // costIsFouce takes the cost even when the holder has too little.
    if (!pays && TypeLast != Buffs::TypeLast_forever) {
        Config::Log({ ID.toText() + "   buff消耗不足，提前结束" });
        return endF();
    }
    dicSpeValues.set("生效", pays);
    if (!pays)
        return;
    if (costValueName != "hp")
        return Role->change属性(costValueName, -costValueNum);
    // A cost in hp is dealt as damage. The holder's buffs are checked first, and that may end this
    // one, hence the second test of Role.
    Role->checkBuffF(Buffs::BuffCheckType_被Buff攻击, record({ { "hp", costValueNum } }));
    if (Role)
        Role->beHurtF(costValueNum, 0);
}

// True tells the caller that a delayed explosion has begun in this round. With rounds the buff
// strikes at each call, the last included: 2 gives two strikes and ends with the second.
bool Fight_Buff::onScenceRoundF()
{
    if (!isScence || end)
        return false;
    if (TypeLast == Buffs::TypeLast_delay) {
        if (--lastRounds == 0) {
            onBoomF();
            return true;
        }
        onShowIconF();
    } else if (TypeLast == Buffs::TypeLast_rounds) {
        --lastRounds;
        onBoomAtkF();
        if (lastRounds == 0)
            endF();
    }
    return false;
}

void Fight_Buff::enterF()
{
    onScenceBuffEnterF(); // The fight steps those of scenes.
    // The step above may finish the explosion and destroy the buff, which clears Role.
    if (Role)
        Role->fight->stage().onBuffFrame(*this);
}

// Explosions

void Fight_Buff::loadBomb()
{
    const Value& bomb = dicSpeValues;
    TypeAtk = bomb["属性"].text();
    TypeArea = bomb["范围"].text();
    boomSwf = bomb["swf"].isAbsent() ? "SWF_FightView" : bomb["swf"].text();
    boomUrl = bomb["url"].text();
    Ani_hurtFrame = bomb["Ani_hurtFrame"];
    if (!fromRole) // It has nobody's strength, and hurts nobody.
        return;
    // Strength is taken when the bomb is laid, so later changes to its maker do not count. An 攻击p
    // of 150 with 物攻 200 gives 300.
    const double share = bomb["攻击p"].integer() * 0.01;
    const bool isPhysical = TypeAtk == SData_Skills::TypeAtk_Physics.text();
    const bool isMagic = TypeAtk == SData_Skills::TypeAtk_Magic.text();
    const bool isBoth = TypeAtk == SData_Skills::TypeAtk_PhyMag.text();
    if (isPhysical || isBoth)
        atkP0 = toInt32(fromRole->value(attr::物攻) * share);
    if (isMagic || isBoth)
        atkM0 = toInt32(fromRole->value(attr::魔攻) * share);
    // A bomb of one kind still carries the weapon's attack of the other kind, unscaled by 攻击p.
    if (isPhysical)
        atkM0 = fromRole->value(attr::武器魔攻);
    if (isMagic)
        atkP0 = fromRole->value(attr::武器物攻);
    hitRadio = fromRole->value(attr::命中);
}

void Fight_Buff::onBoomF()
{
    destroy(mcBoom);
    m_lastFrame = -1;
    isBooming = true;
    // If the stage plays the explosion, the frame calls deal the strikes. Otherwise they fall at
    // once, one for each listed frame or a single one, and the next frame call finds no clip and
    // closes the explosion.
    if (Role->fight->stage().explode(*this))
        return;
    const auto* frames = Ani_hurtFrame.as<List>();
    for (int strikes = frames ? frames->length() : 1; strikes > 0; --strikes)
        onBoomAtkF();
}

bool Fight_Buff::strikesAtFrame()
{
    const int frame = mcBoom->currentFrame();
    if (std::exchange(m_lastFrame, frame) == frame) // A clip may show one for two frames of the game.
        return false;
    const auto* frames = Ani_hurtFrame.as<List>();
    // Ani_hurtFrame may be a list or a single frame. When it is absent, onScenceBuffEnterF strikes
    // once as the clip completes.
    return frames ? frames->indexOf(frame) >= 0 : Ani_hurtFrame == frame;
}

void Fight_Buff::onScenceBuffEnterF()
{
    if (!isBooming)
        return;
    const Ref<Fight_Buff> kept = this;
    if (!mcBoom)
        return onBoomEndF();
    // The strike is tested before the clip moves on, so the frame it starts at counts too.
    if (strikesAtFrame())
        onBoomAtkF();
    if (!mcBoom) // The strike has ended the fight.
        return;
    mcBoom->enterPlayF();
    if (!mcBoom->isComplete())
        return;
    if (Ani_hurtFrame.isAbsent())
        onBoomAtkF();
    onBoomEndF();
}

// 全体 reaches the living of the holder's own camp. An area other than these two strikes nobody.
void Fight_Buff::onBoomAtkF()
{
    if (TypeArea == "单体")
        return onAtkTarF(Role);
    if (TypeArea == "全体")
        for (Fight_Role* one : Role->fight->living(Role->camp))
            onAtkTarF(one);
}

void Fight_Buff::onAtkTarF(Fight_Role* target)
{
    if (target->isDead)
        return;
    // With hitRadio 95 and dodges of 10 and 5, a draw above 80 misses.
    if (Random::next() * 100 > hitRadio - (target->value(attr::闪避) + target->value(attr::闪避2)))
        target->fight->stage().showNumber(*target, record({ { "闪避", true } }));
    else
        atkTarReal(target, atkP0, atkM0);
}

void Fight_Buff::onBoomEndF()
{
    // Cleared before destroyF, which would otherwise lower busy a second time. The event goes out
    // last, once the buff is gone, and for bombs on a holder as well as those of scenes.
    isBooming = false;
    if (!isScence && Role)
        --Role->busy;
    destroyF();
    MainManager::getInstence()->MEM->dispatchF("Fight_场景buff结束");
}

// The end

void Fight_Buff::onRoleDeadF()
{
    // A buff that lasts forever outlives its holder's death; the rest go through destroyF and so
    // return their gains.
    if (TypeLast != Buffs::TypeLast_forever)
        destroyF();
    else if (Role)
        onShowIconF();
}

void Fight_Buff::endF()
{
    // endF and destroyF call each other, and this flag breaks the circle: whichever is called
    // first, the body below runs once.
    if (std::exchange(end, true))
        return;
    const Ref<Fight_Buff> kept = this;
    if (haveChangedValues)
        onChangeValues("减少");
    if (Role && Role->fight)
        Role->fight->stage().onBuffEnd(*this);
    destroyF();
}

void Fight_Buff::destroyF()
{
    const Ref<Fight_Buff> kept = this;
    endF();
    // Reached with isBooming still set when the explosion is cut short, so the holder is released
    // here in place of onBoomEndF.
    if (isBooming && !isScence && Role)
        --Role->busy;
    isBooming = false;
    destroy(pictures, mcBoom);
    Role = fromRole = nullptr;
    retire();
}
