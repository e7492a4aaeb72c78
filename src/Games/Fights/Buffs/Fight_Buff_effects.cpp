// A buff's work: when it acts, and what it does then.

#include "Games/Fights/Buffs/Fight_Buff.h"
#include "Games/Fights/Fight.h"
#include "Games/Fights/damage.h"
#include "Games/Fights/fight_words.h"
#include "Games/Models/records.h"
#include "StaticDatas/SData_Buff.h"
#include "object/random.h"
#include "shell/Config.h"

using Buffs = SData_Buff;

// Checks

void Fight_Buff::checkF(const Key& key, const Value& info)
{
    if (key != TypeCheckTime || end || pause || dicSpeValues["生效"] == false)
        return;
    if (key == Buffs::BuffCheckType_SelectTar && !isTargetOf(info))
        return;
    if (!arrTypeAct && !holds(TypeAct, info))
        return;
    if (arrTypeAct)
        for (const Value& condition : arrTypeAct->items)
            if (!holds(condition.text(), info))
                return;
    onEffectF(key, info);
}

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
    if (word == Buffs::TypeAct_random) {
        const Value chance = dicSpeValues["概率"];
        return chance.isAbsent() || Random::next() <= chance.number();
    }
    Fight_Role* const passed = info.as<Fight_Role>();
    if (word == Buffs::TypeAct_isFront)
        return passed && Role->isFront();
    if (word == Buffs::TypeAct_isMiddle)
        return passed && Role->isMiddle();
    if (word == Buffs::TypeAct_isBack)
        return passed && Role->isBack();

    Fight_Role* const tested = TypeActNeed ? Role : passed;
    if (!tested || tested->isDead)
        return false;
    if (word == Buffs::TypeAct_haveBadBuff)
        return passed && !tested->badBuffs().empty();
    if (word == Buffs::TypeAct_haveOneBuff)
        return std::ranges::any_of(tested->buffs, [&](const Made<Fight_Buff>& buff) {
            return !compiled(buff)->end && compiled(buff)->Name == dicSpeValues["buffname"].text();
        });
    if (word == Buffs::TypeAct_isLowHp) {
        const Value most = dicSpeValues["hp"];
        const double hp = tested->get属性(attr::hp).number();
        return most.isText()
            ? toInt32(100 * hp / tested->get属性(attr::hpMax).number()) <= stringToNumber(most.text().slice(0, -1))
            : hp <= orZero(most);
    }
    return false;
}

// Effects

void Fight_Buff::onEffectF(const Key&, const Value& info)
{
    const auto say = [this](const Key& mark) { Role->tmpDicBuffEffect->set(mark, true); };
    if (TypeEffect == Buffs::TypeEffect_valuesAdd) {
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
    if (Role && (URL_生效Mc || URL_生效McG))
        Role->onShowBuffActAni(this);
}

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
        const Ref<Map> had = std::exchange(haveChangedValues, nullptr);
        for (const auto& [name, added] : *had)
            if (name != attr::怒气.text())
                Role->takeBack(name.text(), added.number());
    }
}

void Fight_Buff::add(const Text& name, const Value& value)
{
    const Key mapped = name == "生命" || name == "hp" ? attr::hpMax : name == "hp消耗" ? attr::hp : Key(name);
    const Value amount = value.isText() ? Value(amountOf(mapped, value)) : value;
    Role->change属性(mapped, amount);
    if (mapped == attr::hp) // The life is gone, and more may go at the next check.
        return Role->fight->stage().showNumber(*Role, amount);
    if (!haveChangedValues)
        haveChangedValues = record();
    haveChangedValues->set(mapped.text(), orZero(haveChangedValues->get(mapped)) + amount.number());
}

int Fight_Buff::amountOf(const Key& name, const Value& value) const
{
    if (!value.isText())
        return value.integer();
    const int percent = toInt32(leadingNumber(value.view()));
    return toInt32(Role->get属性(name).number() * percent * 0.01);
}

void Fight_Buff::reduceHurt()
{
    for (const char* kind : { "物理", "魔法" })
        if (const Value share = dicSpeValues["伤害减免"][kind]; share)
            takeOff(kind, numberToString(share.number() * 100) + "%");
}

void Fight_Buff::takeOff(const char* kind, const Value& amount) const
{
    const Ref<Map>& marks = Role->tmpDicBuffEffect;
    if (marks->get(mark::伤害减免).isAbsent())
        marks->set(mark::伤害减免, record({ { "物理", list() }, { "魔法", list() } }));
    marks->get(mark::伤害减免)[kind].as<List>()->add(amount);
}

void Fight_Buff::onPureTarF(Fight_Role* target)
{
    Config::addErrorMessage({ "buff治疗：", ID });
    const double byStrength = dicSpeValues["hp"].number(), byLife = dicSpeValues["hp百分比"].number();
    const int amount = byStrength > 0 ? toInt32(byStrength * Role->value(attr::魔攻) * 0.01)
        : byLife > 0                  ? toInt32(byLife * Role->value(attr::hpMax) * 0.01)
                                      : 0;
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
    if (const Value chance = dicSpeValues["反弹概率"]; !chance.isAbsent() && Random::next() * 100 > chance.number())
        return false;
    const double share = dicSpeValues["反弹比例"].number();
    atkTarReal(
        attacker.get(), toInt32(share * hit["物理"].number() * 0.01), toInt32(share * hit["魔法"].number() * 0.01));
    return true;
}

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
    if (pictures)
        Role->fight->stage().removeIcon(*this);
}

Value Fight_Buff::icon() const { return pictures ? Role->fight->stage().iconOf(*this) : nullptr; }

void Fight_Buff::onShowActAni()
{
    if (Role && !Role->isDead)
        Role->fight->stage().onBuffAct(*this);
}
