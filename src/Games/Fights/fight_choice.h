// What the fighter whose turn it is does. Whoever chooses for him sends it: the player's panel, the rules of an enemy,
// or a stage on which nobody can choose.

#pragma once

#include "Games/Fights/Actions/Fight_Action_SkillDefault.h"

namespace fight_choice {

// {"技能", "范围": the fighters whom the skill reaches, "点击": the slot that was chosen}
Value useSkill(const Made<Fight_Action_SkillDefault>& skill, const Ref<List>& targets, int slot);
Value skip();
Value flee();

inline constexpr const char* event = "Fight_选择技能"; // The fight hears it with one of these.
void send(const Value& choice);

} // namespace fight_choice
