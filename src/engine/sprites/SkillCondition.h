// When a skill can begin, or a buffer holds: "hp:小于30%;动作:待机|走:300". All of it must be true.
//
//     hp, 目标hp: N     his hit points, or the target's: N, "小于N" for at most, "大于N" for at least; "N%" of all
//     动作: A|B:MS       he does one of these; with a time for less long, with a negative one for longer
//     技能: ID|ID:MS     the same for the skill that runs
//     首次攻击           he stands or walks; as one of the actions it is his first blow
//     敌近攻击: MS       somebody close before him, who looks at him, has begun to strike within this time

#pragma once

#include "engine/sprites/QGameSprite.h"

bool meetsCondition(const Text& condition, const QGameSprite& sprite, const Ref<QGameSprite>& target = nullptr);
bool meetsHitPoints(Text bound, double hp, double maxHP);
