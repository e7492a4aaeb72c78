#include "StaticDatas/SData_Mission.h"

REFLECT(SData_Mission, Object, getInstance, entry, Dic, getNameByID);

Text SData_Mission::getNameByID(int id)
{
    if (const auto* dungeons = getInstance()->Dic.as<Map>())
        for (const auto& [dungeon, missions] : *dungeons)
            if (const Value mission = missions[id]; dungeon.integer() != 0 && !mission.isAbsent())
                return mission["名称"].isAbsent() ? Text("") : mission["名称"].toText();
    return "";
}
