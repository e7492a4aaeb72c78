// Fights without a screen: fighters as a test needs them, and a fight among them.

#pragma once

#include "Games/Fights/Actions/Fight_Action_SkillDefault.h"
#include "Games/Fights/Fight.h"
#include "Games/Fights/fight_words.h"
#include "Games/Models/records.h"
#include "StaticDatas/SData_Buff.h"
#include "StaticDatas/SData_Skills.h"
#include "StaticDatas/tables.h"
#include "object/json.h"
#include "object/random.h"
#include "shell/running_loop.h"
#include "warnings.h"

// Sure hits for 100, no critical ones.
inline Value fighter(int camp, int slot, Pairs more = {}, Value skills = nullptr)
{
    const Value values = record({ { "hp", 1000 }, { "mp", 1000 }, { "物攻", 100 }, { "魔攻", 100 }, { "命中", 200 },
        { "技能命中", 200 }, { "速度", 100 - slot } });
    for (const auto& [name, value] : more)
        values.set(name, value);
    return record({ { "ID", camp == 2 ? Value("E" + std::to_string(slot)) : Value(slot) }, { "RoleID", 811 },
        { "Name", "F" + std::to_string(camp) + std::to_string(slot) }, { "阵营", camp }, { "位置", slot },
        { "属性", values }, { "技能", skills.isAbsent() ? Value(list({ 9001 })) : skills } });
}

class InTheDark : public RunningLoop {
protected:
    InTheDark() { skill(9001, R"({"Type":"攻击","范围":"单体","属性":"物理","攻击P":100})"); }
    ~InTheDark() override
    {
        if (fight)
            fight->destroyF();
    }

    static void skill(int id, const char* row) { row_(SData_Skills::getInstance()->Dic, id, row); }
    static void buff(int id, const char* row) { row_(SData_Buff::getInstance()->Dic, id, row); }

    void start(std::initializer_list<Value> fighters)
    {
        if (fight)
            fight->destroyF();
        fight = make<Fight>(record({ { "role", list(fighters) } }));
        fight->start();
    }
    Ref<Fight_Role> hero(int slot) const { return fight->getRoleByPostion(slot, 1); }
    Ref<Fight_Role> enemy(int slot) const { return fight->getRoleByPostion(slot, 2); }
    static int hp(const Ref<Fight_Role>& one) { return one->value(attr::hp); }

    // One blow outside any turn.
    void strike(const Ref<Fight_Role>& from, const Ref<Fight_Role>& target, int id = 9001)
    {
        const auto used = from->getSkillBySID(id);
        compiled(used)->Arr_hit = list();
        used.call<&Fight_Action_SkillDefault::onAtkTarF>(target.get());
    }

    Ref<Fight> fight;

private:
    static void row_(const Value& table, int id, const char* text)
    {
        const Value row = parseJson(text);
        row.set("ID", id);
        if (row["Name"].isAbsent())
            row.set("Name", "N" + std::to_string(id));
        table.set(id, row);
    }
};
