// How far a hero can bring a skill, and what the next level costs.

#pragma once

#include "Games/Models/RoleModel.h"
#include "Games/Models/SkillModel.h"

namespace skill_study {

Value entryOf(const RoleModel& hero); // Nothing for one who can't study.
int cap(const RoleModel& hero); // 0 for one who can't study.
bool canRise(const RoleModel& hero, const SkillModel& skill);
// {"金币消耗", "道具id", "道具消耗"}, or nothing.
Value cost(const RoleModel& hero, const SkillModel& skill);

} // namespace skill_study
