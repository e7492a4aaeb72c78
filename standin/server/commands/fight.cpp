// The client fights; the server knows who stands there, and what it is worth to win.

#include "object/class.h"
#include "object/serial.h"
#include "server/data.h"
#include "server/deeds.h"
#include "server/goods.h"
#include "server/roles.h"
#include "server/run.h"

#include <algorithm>
#include <cmath>
#include <map>

static Value makeMonster(const Value& baseid, int level)
{
    const Value rules = Data::rules("monsters"), monster = deepCopy(rules["怪物"][baseid]), values = monster["属性"];
    const double growth = 1 + rules["每级成长"].number() / 100 * (level - 1);
    for (const Value& name : *rules["成长属性"].to<Ref<List>>())
        values.set(name, std::floor(values[name].number() * growth));
    monster.to<Ref<Map>>()->remove("类型");
    monster.set("baseid", baseid);
    monster.set("等级", level);
    return monster;
}

static const Command begin(106, "战斗开始", [](Request& request) {
    const Run run(request.player());
    const Value id = request["怪物"], fighters = Data::rules("fights")[id], square = request.square();
    if (fighters.isAbsent() || Data::rules("maps")[run.mission]["战斗"].to<Ref<List>>()->indexOf(id) < 0)
        throw Refusal("没有这场战斗！");
    if (run.state["怪物"].to<Ref<List>>()->indexOf(square) >= 0)
        throw Refusal("这里已经没有敌人了！");

    // The enemies' loot hangs on their leader.
    const Value group = Data::table("SData_DungeonMonster")[id];
    const Ref<List> loot
        = Goods::roll(request.random(), Data::rules("loot")["怪物"][run.floor()][group["类型"]], run.level());
    const Ref<Map> monsters = dictionary(), drops = dictionary(), shown = dictionary();
    for (const auto& [slot, baseid] : *fighters.to<Ref<Map>>()) {
        monsters->set(slot.number(), makeMonster(baseid, group["等级"].integer()));
        if (baseid == group["队长"] && drops->size() == 0 && loot->length() > 0) {
            drops->set(slot.number(), loot);
            const Ref<List> things = list();
            for (const Value& goods : *loot)
                things->add(Goods::shown(request.player(), goods));
            shown->set(slot.number(), things);
        }
    }
    run.notes.set("战斗", record({ { "坐标", square }, { "怪物", id }, { "掉落", drops } }));
    request.reply->set("怪物", monsters);
    if (shown->size() > 0)
        request.reply->set("掉落", shown);
});

static void win(Request& request, Run& run, const Value& fight)
{
    Player& player = request.player();
    const Value rules = Data::rules("monsters");
    const Value fled = request["怪物逃跑"];
    const int level = Data::table("SData_DungeonMonster")[fight["怪物"]]["等级"].integer();
    double experience = 0, gold = 0;
    std::map<int, int> beaten;
    const Ref<List> goods = list();
    for (const auto& [slot, baseid] : *Data::rules("fights")[fight["怪物"]].to<Ref<Map>>()) {
        if (const auto* slots = fled.as<List>(); slots && slots->indexOf(slot.number()) >= 0)
            continue;
        const Value kind = rules["怪物"][baseid]["类型"];
        experience += rules["每级经验"][kind].number() * level;
        gold += rules["每级金币"][kind].number() * level;
        if (const auto* drops = fight["掉落"][slot].as<List>())
            for (const Value& one : *drops)
                goods->add(one);
        ++beaten[baseid.integer()];
    }
    for (const auto& [monster, count] : beaten)
        Deeds::tell(player, "击败", monster, count);
    run.state["怪物"].to<Ref<List>>()->add(fight["坐标"]);

    const Ref<List> risen = list();
    for (const Value& role : Roles::party(player))
        if (Roles::life(role) > 0 && Roles::gain(player, role, experience) > 0)
            risen->add(role["id"]);
    if (experience > 0)
        request.reply->set("获得经验", experience);
    request.reply->set("升级角色", risen);
    if (gold > 0)
        goods->unshift({ record({ { "类型", "金币" }, { "数量", gold } }) });
    run.find(request, goods, fight["坐标"]);
}

static const Command end(106, "战斗结束", [](Request& request) {
    Player& player = request.player();
    Run run(player);
    const Value fight = run.notes["战斗"];
    if (fight.isAbsent() || fight["坐标"] != request["坐标"])
        throw Refusal("没有这场战斗！");
    if (const auto* lives = request["hp"].as<Map>())
        for (const auto& [id, life] : *lives) {
            const Value state = deepCopy(Roles::find(player, id)["当前状态"]);
            const Value now = state.as<Map>() ? state : Value(record());
            now.set("hp", life);
            Roles::hearState(player, id, now);
        }
    if (request["战斗结果"] == true)
        win(request, run, fight);
    run.notes.set("战斗", nullptr);
});

// A potion, or the bomb under whose smoke the party flees. The client does what it does.
static const Command useThing(106, "使用道具", [](Request& request) {
    Player& player = request.player();
    if (Run(player).notes["战斗"].isAbsent())
        throw Refusal("现在没有战斗！");
    const Value slot = Goods::slotOf(player, request["mid"]), item = player["背包"]["详情"][slot]["内容"]["baseid"];
    if (Data::table("SData_Misc")[item]["类型"] != "药剂" && item != Data::table("SData_Default")["逃跑道具"])
        throw Refusal("这件道具不能在战斗中使用！");
    Goods::takeFrom(player, "背包", slot, 1);
});
