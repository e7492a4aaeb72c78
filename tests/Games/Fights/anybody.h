// Fighters of any kind, with any skills and any buffs of the tables.

#pragma once

#include "Games/Fights/Fight.h"
#include "Games/Models/records.h"
#include "StaticDatas/SData_AI.h"
#include "StaticDatas/SData_Buff.h"
#include "StaticDatas/SData_Skills.h"
#include "StaticDatas/tables.h"
#include "object/random.h"

inline Value anyKeyOf(const Value& table)
{
    const auto& rows = *table.as<Map>();
    Value key;
    do
        key = rows.keyAt(Random::below(rows.size()));
    while (!(key.number() >= 100)); // The others describe the table.
    return key;
}

inline Value anybody(int camp, int slot)
{
    const auto about = [](int least, int more) { return least + Random::below(more); };
    const Value figure = anyKeyOf(SData_Faces::getInstance()->Dic);
    const Ref<List> skills = list({ 3001 }); // A plain blow, and what the figure's own rules choose.
    for (const auto& [index, rule] : entriesOf(SData_Faces::getInstance()->Dic[figure]["AI"]))
        if (const Value act = SData_AI::getInstance()->Dic[rule]["act"]; act.isNumber())
            skills->add(act);
    for (int count = 0; count < 6; ++count)
        skills->add(record({ { "id", anyKeyOf(SData_Skills::getInstance()->Dic).number() }, { "lv", about(1, 6) } }));
    const Value buffs = record();
    for (int count = 0; count < 5; ++count)
        buffs.set(anyKeyOf(SData_Buff::getInstance()->Dic), record());
    return record({ { "ID", camp * 10 + slot }, { "RoleID", figure }, { "阵营", camp }, { "位置", slot },
        { "技能", skills }, { "武器buff", buffs },
        { "属性",
            record({ { "hp", about(500, 2000) }, { "mp", about(0, 200) }, { "物攻", about(100, 300) },
                { "魔攻", about(100, 300) }, { "物防", about(0, 100) }, { "魔防", about(0, 100) },
                { "速度", about(0, 100) }, { "命中", about(90, 30) }, { "闪避", about(0, 20) },
                { "暴击率", about(0, 30) }, { "技能命中", about(50, 50) }, { "反击几率", about(0, 2) },
                { "反击技能", 3001 }, { "逃跑概率", camp == 2 ? about(0, 3) : 0 } }) } });
}

inline Ref<Fight> anyFight(int seed)
{
    Random::seed(static_cast<std::uint64_t>(seed));
    const Ref<List> all = list();
    for (int slot = 1; slot <= 7; ++slot)
        for (const int camp : { 2, 1 })
            if (slot == 1 + Random::below(2) || Random::below(7) < 5)
                all->add(anybody(camp, slot));
    return make<Fight>(record({ { "role", all } }));
}
