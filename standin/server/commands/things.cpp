// Food, potions and fragments.

#include "object/class.h"
#include "server/command.h"
#include "server/data.h"
#include "server/goods.h"
#include "server/recruits.h"
#include "server/roles.h"
#include "server/run.h"

#include <algorithm>
#include <cmath>

namespace {

// Who likes to eat gets more out of it, and so do the friends of a good cook.
double appetite(const Player& player, const Value& eater)
{
    double percent = 0;
    const auto count = [&](const Value& role, std::string_view kind) {
        for (const char* side : { "正面", "负面" })
            for (const auto& [trait, state] : *role["特质"][side].to<Ref<Map>>()) {
                const Value buffs = Data::table("SData_Trait")[trait]["buff"];
                for (const Value& buff : *buffs.to<Ref<List>>()) {
                    const Value values = Data::table("SData_Buff")[buff]["属性"];
                    for (const auto& [name, value] : *values.to<Ref<Map>>())
                        if (name.toText().string().starts_with(kind))
                            percent += (std::string_view(side) == "正面" ? 1 : -1) * (trait.integer() % 10);
                }
            }
    };
    count(eater, "自身回复量");
    for (const Value& role : Roles::party(player))
        if (role["id"] != eater["id"])
            count(role, "食物回复量");
    return std::max(0.1, 1 + percent * Data::rules("tower")["食物特质每级"].number() / 100);
}

double healingOf(const Player& player, const Value& item, const Value& role)
{
    return item["效果"]["hp"].number() * (item["类型"] == "食物" ? appetite(player, role) : 1);
}

int useful(const Player& player, const Value& item, const Value& role) // The number that brings him to full life.
{
    const double missing = Roles::fullLife(role) - Roles::life(role);
    return static_cast<int>(std::ceil(missing / healingOf(player, item, role)));
}

const Command use(122, "使用道具", [](Request& request) {
    Player& player = request.player();
    const Value slot = Goods::slotOf(player, request["mid"]), role = Roles::find(player, request["rid"]);
    const Value content = player["背包"]["详情"][slot]["内容"], item = Data::table("SData_Misc")[content["baseid"]];
    const int count = request["数量"].isAbsent() ? 1 : request["数量"].integer();
    if (count < 1 || count > content["数量"].number())
        throw Refusal("物品数量不足！");
    if (const Value experience = item["效果"]["经验"]; !experience.isAbsent()) {
        if (Run::isOpen(player))
            throw Refusal("只能在城镇中使用！");
        Roles::gain(player, role, experience.number() * count);
    } else if (item["类型"] == "食物" || item["类型"] == "药剂") {
        const double life = Roles::life(role);
        if (life <= 0)
            throw Refusal("该佣兵需要先复活！");
        if (life >= Roles::fullLife(role))
            throw Refusal("该佣兵的生命已满！");
        Roles::setLife(player, role, life + std::floor(healingOf(player, item, role) * count));
    } else {
        throw Refusal("这件道具不能直接使用！");
    }
    Goods::takeFrom(player, "背包", slot, count);
});

// How many of a thing a hero can use at once.
const Command howMany(134, [](Request& request) {
    Player& player = request.player();
    const Value content = player["背包"]["详情"][Goods::slotOf(player, request["道具id"])]["内容"];
    const Value item = Data::table("SData_Misc")[content["baseid"]], role = Roles::find(player, request["佣兵id"]);
    const int owned = content["数量"].integer();
    request.reply->set(
        "数量", item["效果"]["hp"].isAbsent() ? owned : std::min(owned, std::max(1, useful(player, item, role))));
});

const Command join(125, [](Request& request) {
    Player& player = request.player();
    const Value slot = Goods::slotOf(player, request["道具id"]);
    const int fragment = player["背包"]["详情"][slot]["内容"]["baseid"].integer(), baseid = fragment % 1000;
    if (Data::table("SData_Misc")[fragment]["类型"] != "碎片")
        throw Refusal("这不是佣兵碎片！");
    const Value rules = Data::table("SData_Other")["碎片合成"];
    Goods::use(player, fragment, rules["佣兵合成所需碎片"].integer());
    Goods::pay(player, "金币", rules[std::to_string(baseid % 10) + "品质佣兵合成所需金币"].number());
    request.reply->set("获得佣兵", Recruits::join(player, request.random(), baseid));
});

const Command dismiss(115, "解雇", [](Request& request) {
    Player& player = request.player();
    const Value role = Roles::find(player, request["佣兵id"]);
    if (role["主角"] == 1)
        throw Refusal("不能解雇该角色！");
    const Value gold = Data::rules("heroes")["解雇金币"][role["品质"]];
    Roles::dismiss(player, role, request.now());
    const Value refund = record({ { "类型", "金币" }, { "数量", gold } });
    Goods::give(player, refund);
    request.reply->set("获得物品", list({ refund }));
});

} // namespace
