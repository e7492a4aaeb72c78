#include "Games/Skills/skill_study.h"

#include "StaticDatas/tables.h"

namespace skill_study {

Value entryOf(const RoleModel& hero) { return SData_SkillStudy::getInstance()->Dic[hero.baseID]; }

int cap(const RoleModel& hero) { return entryOf(hero)["技能等级上限"].integer(); }

bool canRise(const RoleModel& hero, const SkillModel& skill)
{
    return skill.Lv < cap(hero) && skill.Lv < skill.getMaxLv();
}

Value cost(const RoleModel& hero, const SkillModel& skill)
{
    if (entryOf(hero).isAbsent())
        return nullptr;
    return skill.Lv == 0 ? SData_SkillStudy::getInstance()->Dic["0级技能"][skill.SID]
                         : entryOf(hero)["升级消耗"][skill.Lv];
}

} // namespace skill_study
