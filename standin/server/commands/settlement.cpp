// How a run ends.

#include "object/class.h"
#include "object/serial.h"
#include "server/data.h"
#include "server/deeds.h"
#include "server/goods.h"
#include "server/letters.h"
#include "server/roles.h"
#include "server/run.h"
#include "server/traits.h"

namespace {

// The rewards of the mission, with what the random ones turned out to be.
void reward(Request& request, const Run& run)
{
    Player& player = request.player();
    const Ref<List> weapons = list(), armours = list(), given = list();
    for (const Value& reward : *run.row["通关奖励"].to<Ref<List>>()) {
        const Value goods = Goods::draw(request.random(), reward, run.level());
        if (reward["类型"] == "随机武器")
            weapons->add(goods["baseid"]);
        if (reward["类型"] == "随机防具")
            armours->add(goods["baseid"]);
        given->add(goods);
    }
    request.reply->set("关卡奖励", run.row["通关奖励"]);
    request.reply->set("随机", record({ { "武器", weapons }, { "防具", armours } }));
    Letters::deliver(player, given,
        record({ { "标题", "你的背包装不下" }, { "发件人", "门卫" },
            { "内容", "有些东西掉在了塔门口，我替你收着。\n腾出地方再来拿，不急。\n\n——门卫" } }),
        request.now());
}

// The first time opens the way further up, and somebody writes.
void pass(Request& request, const Run& run)
{
    Player& player = request.player();
    const Value known = deepCopy(player["副本"][run.mission]);
    const int times = known["通关"].integer();
    known.set("通关", times + 1);
    player.change("修改副本", record({ { run.mission, known } }));
    if (times == 0) {
        const double explored = player["探索值"].number() + run.row["探索值增加"].number();
        player.change("探索值", explored);
        request.reply->set("探索值增加", true);
        for (const auto& [from, most] : *Data::rules("heroes")["编队人数"].to<Ref<Map>>())
            if (explored >= from.number() && player["编队人数上限"].number() < most.number())
                player.change("编队人数上限", most);
        if (const Value letter = Data::rules("letters")[run.mission]; !letter.isAbsent())
            Letters::send(player, letter, request.now());
    }
    Deeds::tell(player, "通关", run.mission);
}

// What a run leaves with a hero. Who comes home on his feet may have got a taste for it, who was carried a fright.
Value changeOfMind(Request& request, const Value& role, bool hasPassed)
{
    const Value rules = Data::rules("tower")["特质"];
    const Ref<Map> gained = record();
    const auto gain = [&](const char* side, const char* chance, const char* name) {
        if (request.random()() % 100 >= rules[chance].number() || !Traits::hasRoom(role, side))
            return;
        const Value trait = Traits::draw(role, request.random(), side, 1);
        if (trait.isAbsent())
            return;
        Traits::add(request.player(), role, trait);
        gained->set(name, trait);
    };
    if (Roles::life(role) <= 0)
        gain("负面", "倒下获得", "负面获得");
    else if (hasPassed)
        gain("正面", "过关获得", "正面获得");
    return gained->size() > 0 ? Value(gained) : Value();
}

} // namespace

static const Command settle(106, "关卡结算", [](Request& request) {
    Player& player = request.player();
    Run run(player);
    const bool hasPassed = request["方式"] == "出口", isBack = hasPassed || run.notes["回城"] == true;
    const Ref<List> found = run.notes["收获"].to<Ref<List>>(), shown = list(), results = list();
    for (const Value& goods : *found) {
        shown->add(Goods::shown(player, goods));
        if (!isBack)
            Goods::takeBack(player, goods);
    }
    request.reply->set("过关", isBack);
    request.reply->set("获得物品", shown);
    request.reply->set("探索值增加", false);
    if (hasPassed) {
        reward(request, run);
        pass(request, run);
    }
    request.reply->set("探索值", player["探索值"]);

    const double experience = hasPassed ? run.row["基础经验"].number() : 0;
    request.reply->set("过关经验", experience);
    for (const auto& [id, before] : *run.notes["佣兵"].to<Ref<Map>>()) {
        const Value role = player["佣兵"][id];
        if (role.isAbsent())
            continue;
        if (experience > 0)
            Roles::gain(player, role, experience);
        const Value result = deepCopy(before);
        result.set("等级后", role["等级"]);
        result.set("经验后", Roles::progress(role));
        if (const Value change = changeOfMind(request, role, hasPassed); !change.isAbsent())
            result.set("特质变化", change);
        results->add(result);
        // Everybody recovers in town, and a statue's blessing ends.
        Roles::change(player, role, { { "当前状态", record() }, { "能量Buff", 0 } });
    }
    request.reply->set("佣兵", results);
    run.end();
});
