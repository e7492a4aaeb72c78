#include "Games/Fights/Fight_AI_ActionOne.h"

#include "Games/Fights/Fight.h"
#include "Games/Fights/Fight_AI.h"
#include "Games/Fights/fight_choice.h"
#include "Games/Fights/fight_words.h"
#include "Games/Models/records.h"
#include "StaticDatas/SData_Buff.h"
#include "object/random.h"

#include <cmath>

REFLECT(Fight_AI_ActionOne, Object, onCheckF, TarType, ActType, SID, Per, Second);

void Fight_AI_ActionOne::construct(const Text& tar, const Value& act, int per, const Text& second)
{
    TarType = tar.replaced("，", ",");
    ActType = act;
    Per = per;
    Second = second;
}

Value Fight_AI_ActionOne::onCheckF(Fight_AI* ai)
{
    Fight_Role& self = *ai->Role;
    if (Random::next() * 100 > Per)
        return nullptr;
    const Made<Fight_Action_SkillDefault> skill = chooseSkill(self);
    if (!skill)
        return nullptr;
    SID = compiled(skill)->ID.integer();
    std::vector<Area> areas = areasOf(skill, self);
    const Ref<List> words = TarType.characters()->split(",");
    for (const Value& word : words->items) {
        const Test holds = read(word.text(), skill, self, areas);
        for (Area& area : areas)
            area.isChosen = area.isChosen && holds && holds(area);
    }
    std::erase_if(areas, [](const Area& area) { return !area.isChosen; });
    const Area* area = pick(areas);
    if (!area)
        return nullptr;
    const Ref<List> targets = list();
    for (const Ref<Fight_Role>& one : area->targets)
        targets->add(one);
    return fight_choice::useSkill(skill, targets, area->candidate->Position);
}

Made<Fight_Action_SkillDefault> Fight_AI_ActionOne::chooseSkill(Fight_Role& self)
{
    const auto canUse = [](const Made<Fight_Action_SkillDefault>& skill) {
        return skill && skill.call<&Fight_Action_SkillDefault::canUse>();
    };
    if (ActType != "随机") {
        const Made<Fight_Action_SkillDefault> skill = ActType.isNumber() ? self.getSkillBySID(ActType) : nullptr;
        return canUse(skill) ? skill : nullptr;
    }
    std::vector<Made<Fight_Action_SkillDefault>> usable;
    std::ranges::copy_if(self.skills, std::back_inserter(usable), canUse);
    return usable.empty() ? nullptr : usable[static_cast<std::size_t>(Random::below(static_cast<int>(usable.size())))];
}

std::vector<Fight_AI_ActionOne::Area> Fight_AI_ActionOne::areasOf(
    const Made<Fight_Action_SkillDefault>& skill, Fight_Role& self) const
{
    const int camp = compiled(skill)->targetSide();
    std::vector<Area> areas;
    const Ref<List> reachable = skill.call<&Fight_Action_SkillDefault::getCanAtkArea>();
    for (const Value& slots : reachable->items) {
        Area area;
        for (const auto& [index, slot] : entriesOf(slots))
            if (const Ref<Fight_Role> one = self.fight->getRoleByPostion(slot.integer(), camp); one && !one->isDead)
                area.targets.push_back(one);
        if (area.targets.empty())
            continue;
        area.candidate = area.targets.front();
        self.checkBuffF(SData_Buff::BuffCheckType_SelectTar, area.candidate->ID);
        if (!self.isMarked(mark::无法选择))
            areas.push_back(area);
    }
    return areas;
}

const Fight_AI_ActionOne::Area* Fight_AI_ActionOne::pick(const std::vector<Area>& areas) const
{
    if (areas.empty())
        return nullptr;
    if (Second == "随机")
        return &areas[static_cast<std::size_t>(Random::below(static_cast<int>(areas.size())))];
    std::vector<double> life;
    for (const Area& area : areas)
        life.push_back(area.candidate->get属性(attr::hp).number());
    return &areas[static_cast<std::size_t>(std::ranges::min_element(life) - life.begin())];
}

// The words of the rules

static double lifeShare(Fight_Role& one) { return one.get属性(attr::hp).number() / one.get属性(attr::hpMax).number(); }

static bool holdsBuff(const Fight_Role& one, const std::function<bool(const Fight_Buff&)>& isIt)
{
    return std::ranges::any_of(one.buffs, [&](const Made<Fight_Buff>& buff) { return isIt(*compiled(buff)); });
}
static bool holdsBuff(const Fight_Role& one, const Text& name)
{
    return holdsBuff(one, [&](const Fight_Buff& buff) { return buff.Name == name; });
}
static bool isIll(const Fight_Role& one)
{
    return holdsBuff(one, [](const Fight_Buff& buff) { return buff.isBad; });
}

namespace {

struct Amount { // "30" or "30%", after the word's beginning. What is no number counts as 0.
    explicit Amount(const Text& text)
        : isShare(text.endsWith("%")),
          number(toInt32(stringToNumber(isShare ? text.slice(0, -1) : text)))
    {
    }
    double of(Fight_Role& one) const
    {
        return isShare ? toInt32(100 * lifeShare(one)) : one.get属性(attr::hp).number();
    }
    bool isShare;
    int number;
};

} // namespace

Fight_AI_ActionOne::Test Fight_AI_ActionOne::read(const Text& word, const Made<Fight_Action_SkillDefault>& skill,
    Fight_Role& self, const std::vector<Area>& areas) const
{
    const auto always = [](bool holds) { return [holds](const Area&) { return holds; }; };
    // Areas whose candidate has the highest worth, which must be above `least` unless it is everybody's.
    const auto highest = [&](const std::function<double(Fight_Role&)>& worth, double least = -INFINITY) -> Test {
        double most = least;
        for (const Area& area : areas)
            most = std::max(most, worth(*area.candidate));
        return [=](const Area& area) { return worth(*area.candidate) == most; };
    };
    const auto rest = [&](std::string_view beginning) { return Text(word.view().substr(beginning.size())); };

    if (word == "hp最少的敌人")
        return highest([](Fight_Role& one) { return -one.get属性(attr::hp).number(); });
    if (word == "hp比例最少的敌人")
        return highest([](Fight_Role& one) { return -lifeShare(one); });
    if (word == "hp小于50%多于1人" || word == "hp小于50%多于2人")
        return [most = word.endsWith("1人") ? 1 : 2](const Area& area) {
            return std::ranges::count_if(area.targets, [](const Ref<Fight_Role>& one) { return lifeShare(*one) < 0.5; })
                > most;
        };
    if (word.startsWith("hp小于"))
        return
            [amount = Amount(rest("hp小于"))](const Area& area) { return amount.of(*area.candidate) < amount.number; };
    if (word == "顺序") {
        const int first = skill.call<&Fight_Action_SkillDefault::getMinTar>(Value(nullptr));
        return [first](const Area& area) { return area.candidate->Position == first; };
    }
    if (word == "前排")
        return [](const Area& area) { return area.candidate->isFront(); };
    if (word == "中排")
        return [](const Area& area) { return area.candidate->isMiddle(); };
    if (word == "后排")
        return [](const Area& area) { return area.candidate->isBack(); };
    if (word.startsWith("有buff"))
        return [name = rest("有buff")](const Area& area) { return holdsBuff(*area.candidate, name); };
    if (word.startsWith("自身有buff"))
        return always(holdsBuff(self, rest("自身有buff")));
    if (word.startsWith("没有buff"))
        return [name = rest("没有buff")](const Area& area) { return !holdsBuff(*area.candidate, name); };
    if (word.startsWith("自身hp大于")) {
        const Amount amount(rest("自身hp大于"));
        return always(amount.of(self) > amount.number);
    }
    if (word == "有不良状态")
        return [](const Area& area) { return isIll(*area.candidate); };
    if (word == "有不良状态多余2人")
        return always(std::ranges::count_if(areas, [](const Area& area) { return isIll(*area.candidate); }) >= 2);
    if (word == "秒杀")
        return [skill](const Area& area) {
            Fight_Role* target = area.candidate.get();
            const Damage attack = skill.call<&Fight_Action_SkillDefault::getRoleAtkToTar>(target);
            const Blow blow = skill.call<&Fight_Action_SkillDefault::getBaseHurtToTar>(
                attack.physical, attack.magic, target, false);
            return blow.reduced.sum() > target->value(attr::hp);
        };
    if (word == "物攻最高")
        return highest([](Fight_Role& one) { return one.get属性(attr::物攻).number(); }, 0);
    if (word == "魔攻最高")
        return highest([](Fight_Role& one) { return one.get属性(attr::魔攻).number(); }, 0);
    if (word == "无")
        return always(true);
    return nullptr; // An unknown word is never true.
}
