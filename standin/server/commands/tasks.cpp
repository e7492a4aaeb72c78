// What the town asks for, and what it remembers.

#include "object/class.h"
#include "object/serial.h"
#include "server/command.h"
#include "server/data.h"
#include "server/deeds.h"
#include "server/goods.h"

static const Command claimTask(110, "领取", [](Request& request) {
    Player& player = request.player();
    const Value id = request["任务"], state = player["任务"][id], table = Data::table("SData_Task");
    if (state["完成"] != true)
        throw Refusal("任务还没有完成！");
    if (state["进度"] != "未领取")
        throw Refusal("奖励已经领取过了！");
    for (const Value& goods : *table[id]["奖励"].to<Ref<List>>())
        Goods::give(player, goods);
    player.change("修改任务", record({ { id, record({ { "完成", true }, { "进度", "已领取" } }) } }));
    for (const auto& [next, task] : *table.to<Ref<Map>>())
        if (task["前置"].looselyEquals(id) && player["任务"][next].isAbsent())
            Deeds::beginTask(player, next);
});

static const Command claimAchievement(129, "领取", [](Request& request) {
    Player& player = request.player();
    const Value kind = request["类型"], level = request["等级"], known = deepCopy(player["成就"][kind]);
    const Value table = Data::table("SData_Achieve");
    for (const Value& row : *table.to<Ref<List>>()) {
        if (row["类型"] != kind || row["等级"] != level)
            continue;
        if (!(known["进度"].number() >= row["目标"].number()))
            throw Refusal("成就还没有完成！");
        if (known["已领取"][level] == true)
            throw Refusal("奖励已经领取过了！");
        for (const Value& goods : *row["奖励"].to<Ref<List>>())
            Goods::give(player, goods);
        known["已领取"].set(level, true);
        player.change("修改成就", record({ { kind, known } }));
        request.reply->set("获得奖励", row["奖励"]);
        return;
    }
    throw Refusal("没有这项成就！");
});

// The players' group alone, which the game can't look into, may be told so.
static const Command joinGroup(129, "修改进度", [](Request& request) {
    constexpr int group = 0;
    if (request["类型"] != group)
        throw Refusal("这项成就不能修改！");
    Player& player = request.player();
    const Value claimed = player["成就"][group]["已领取"];
    player.change("修改成就",
        record({ { group, record({ { "进度", 1 }, { "已领取", claimed.isAbsent() ? Value(record()) : claimed } }) } }));
});
