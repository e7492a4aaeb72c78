#include "server/deeds.h"

#include "object/class.h"
#include "object/serial.h"
#include "server/data.h"
#include "server/roles.h"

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
    if (std::string_view(deed) == "通关")
        return wanted.number() == what.number();
    return std::string_view(deed) != "布阵" || what.number() >= wanted.number() ? count : 0;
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
    const Value task = Data::table("SData_Task")[id], wanted = Data::rules("deeds")["任务条件"][id];
    if (const auto* targets = task["内容"].as<Map>(); task["类型"] == 1)
        return setTask(player, id, targets->get(targets->keyAt(0)).integer());
    if (const Value mission = wanted["通关"]; !mission.isAbsent())
        return setTask(player, id, !(player["副本"][mission]["通关"].number() > 0));
    if (const Value size = wanted["布阵"]; !size.isAbsent())
        return setTask(player, id, Roles::party(player).size() < size.number());
    setTask(player, id, wanted[wanted.to<Ref<Map>>()->keyAt(0)].integer());
}

void Deeds::catchUp(Player& player)
{
    const Value table = Data::table("SData_Task"), conditions = Data::rules("deeds")["任务条件"];
    const Ref<Map> done = record();
    for (const auto& [id, task] : *table.to<Ref<Map>>())
        if (const Value mission = conditions[id]["通关"]; player["副本"][mission]["通关"].number() > 0)
            for (Value before = id; before.number() > 0; before = table[before]["前置"])
                done->set(before, record({ { "完成", true }, { "进度", "已领取" } }));
    player.values->set("任务", done);
    for (const auto& [id, task] : *table.to<Ref<Map>>())
        if (!done->has(id) && (task["前置"] == 0 || done->get(task["前置"])["进度"] == "已领取"))
            beginTask(player, id);
}
