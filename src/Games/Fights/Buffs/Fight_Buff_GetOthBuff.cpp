/*
 * Waits for the check after an attack, goes through the hits in `info` and lays the buff BuffID on
 * the targets still alive, with the bearer as its maker. Until the equipment has set a BuffID
 * above 0, nothing happens.
 */
#include "Games/Fights/Buffs/Fight_Buff_GetOthBuff.h"

#include "Games/Fights/Fight.h"
#include "Games/Models/records.h"
#include "StaticDatas/SData_Buff.h"
#include "object/random.h"

REFLECT(Fight_Buff_GetOthBuff, Fight_Buff, BuffID, 概率, 持续回合);

void Fight_Buff_GetOthBuff::construct(Fight_Role* holder, const Value& row) { Fight_Buff::construct(holder, row); }

void Fight_Buff_GetOthBuff::checkF(const Key& key, const Value& info)
{
    if (key != SData_Buff::BuffCheckType_攻击后 || end || BuffID <= 0)
        return;
    for (const auto& [index, hit] : entriesOf(info)) {
        const Ref<Fight_Role> target = Role->fight->getRole(hit["id"]);
        // Each living target has a roll of its own, so one attack may pass the buff to some and
        // not to others.
        if (target && !target->isDead && Random::next() <= 概率)
            target->layBuff(BuffID, Role);
    }
}
