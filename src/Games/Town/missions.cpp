#include "Games/Town/missions.h"

#include "Games/Models/PlayerMain.h"
#include "StaticDatas/SData_Mission.h"

#include <algorithm>

static Value tableOf(int dungeon) { return SData_Mission::getInstance()->Dic[dungeon]; }

static int missing(const Value& level) { return PlayerMain::getInstance()->Lv < level.integer() ? level.integer() : 0; }

std::vector<int> Missions::of(int dungeon)
{
    std::vector<int> missions;
    if (const auto* rows = tableOf(dungeon).as<Map>())
        for (const auto& [id, row] : *rows)
            missions.push_back(Value(id).integer());
    std::ranges::sort(missions);
    return missions;
}

Value Missions::row(int dungeon, int mission) { return tableOf(dungeon)[mission]; }
int Missions::lockOf(const Value& row) { return missing(row["探索值需要"]); }
int Missions::dungeonLock(int dungeon) { return missing(SData_Mission::getInstance()->Dic["副本解锁"][dungeon]); }

bool Missions::isNew(int mission, const Value& row)
{
    return !row["探索值需要"].isAbsent() && lockOf(row) == 0 && !PlayerMain::getInstance()->Dic_Fuben[mission]["通关"];
}
