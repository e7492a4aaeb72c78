/*
 * Builds a fighter's choice as a record and dispatches it under one event name. Building sends
 * nothing: the finished record still has to go through send.
 */
#include "Games/Fights/fight_choice.h"

#include "shell/MainManager.h"

Value fight_choice::useSkill(const Made<Fight_Action_SkillDefault>& skill, const Ref<List>& targets, int slot)
{
    return record({ { "技能", skill }, { "范围", targets }, { "点击", slot } });
}

Value fight_choice::skip() { return record({ { "跳过", true } }); }

Value fight_choice::flee() { return record({ { "逃跑", true } }); }

void fight_choice::send(const Value& choice) { MainManager::getInstence()->MEM->dispatchF(event, choice); }
