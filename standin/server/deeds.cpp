#include "server/deeds.h"

#include "object/class.h"
#include "object/serial.h"
#include "server/data.h"

#include <algorithm>

namespace {

// How many of the task's deeds this one is. Some tasks name a mission, others only count.
int countFor(const Value& id, const Value& task, const char* deed, const Value& what, int count)
{
    if (task["类型"] == 1)
        return std::string_view(deed) == "击败" && task["内容"].has(what) ? count : 0;
    const Value wanted = Data::rules("deeds")["任务条件"][id][deed];
    if (wanted.isAbsent())
        return 0;
    return std::string_view(deed) == "通关" ? wanted.number() == what.number() : count;
}

void setTask(Player& player, const Value& id, int left)
{
    const Value progress = left > 0 ? Value(record({ { "剩余数量", left } })) : Value("未领取");
    player.change("修改任务", record({ { id, record({ { "完成", left <= 0 }, { "进度", progress } }) } }));
}

} // namespace

void Deeds::tell(Player& player, const char* deed, const Value& what, int count)
{
    const Value kinds = Data::rules("deeds")["成就计数"];
    for (const auto& [kind, counted] : *kinds.to<Ref<Map>>())
        if (counted == deed) {
            const Value known = player["成就"][kind];
            const Value claimed = known["已领取"];
            const Ref<Map> now = record({ { "进度", known["进度"].integer() + count },
                { "已领取", claimed.isAbsent() ? Value(record()) : deepCopy(claimed) } });
            player.change("修改成就", record({ { kind, now } }));
        }

    const Ref<List> tasks = player["任务"].to<Ref<Map>>()->keys();
    for (const Value& id : *tasks) {
        const Value left = player["任务"][id]["进度"]["剩余数量"];
        if (left.isAbsent())
            continue;
        if (const int done = countFor(id, Data::table("SData_Task")[id], deed, what, count); done > 0)
            setTask(player, id, left.integer() - done);
    }
}

void Deeds::beginTask(Player& player, const Value& id)
{
    const Value task = Data::table("SData_Task")[id], mission = Data::rules("deeds")["任务条件"][id]["通关"];
    int needed = 1;
    if (const auto* targets = task["内容"].as<Map>(); task["类型"] == 1)
        needed = targets->get(targets->keyAt(0)).integer();
    else if (!mission.isAbsent() && player["副本"][mission]["通关"].number() > 0)
        needed = 0;
    setTask(player, id, needed);
}
