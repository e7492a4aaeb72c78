// One blow of a skill, or one heal, and what the log hears of it.

#include "Games/Fights/Actions/Fight_Action_SkillDefault.h"
#include "Games/Fights/Fight.h"
#include "Games/Fights/fight_log.h"
#include "Games/Fights/fight_words.h"
#include "Games/Models/records.h"
#include "StaticDatas/SData_Buff.h"
#include "StaticDatas/SData_Skills.h"
#include "object/random.h"

using Skills = SData_Skills;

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
    const int magic = std::max(Role->value(attr::魔攻), leastMagic);
    Damage attack;
    if (TypeAtk == Skills::TypeAtk_Physics)
        attack = { percentOf(Role->value(attr::物攻), AtkP), Role->value(attr::武器魔攻) };
    else if (TypeAtk == Skills::TypeAtk_Magic)
        attack = { Role->value(attr::武器物攻), percentOf(magic, AtkP) };
    else if (TypeAtk == Skills::TypeAtk_PhyMag)
        attack = { percentOf(Role->value(attr::物攻), AtkP), percentOf(magic, AtkP) };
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
        blow.reduced = blow.reduced.share(strength ? strength : 150);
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
    for (const Value& id : severalOf(ids))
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
