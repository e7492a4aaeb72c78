// What the party meets on the map.

#include "object/class.h"
#include "object/serial.h"
#include "server/data.h"
#include "server/deeds.h"
#include "server/goods.h"
#include "server/offers.h"
#include "server/roles.h"
#include "server/run.h"

#include <algorithm>
#include <cmath>

namespace {

bool succeeds(Request& request, double percent) { return request.random()() % 100 < percent; }

// --- Reports

const Command walk(
    106, "移动", [](Request& request) { Run(request.player()).state.set("当前坐标", request.square()); });

const Command explore(106, "修改副本状态", [](Request& request) {
    const Run run(request.player());
    request.player()["副本"][run.mission].set("状态", request.map("状态"));
});

const Command wakePortal(106, "激活传送门", [](Request& request) {
    const Value mission = Run(request.player()).mission, known = deepCopy(request.player()["副本"][mission]);
    if (known["传送门"].isAbsent())
        known.set("传送门", list());
    const Ref<List> portals = known["传送门"].to<Ref<List>>();
    if (portals->indexOf(request.square()) >= 0)
        return;
    portals->add(request.square());
    request.player().change("修改副本", record({ { mission, known } }));
});

const Command party(111, [](Request& request) {
    const Run run(request.player());
    if (const auto* roles = request["佣兵"].as<Map>())
        for (const auto& [id, state] : *roles)
            Roles::hearState(request.player(), id, state);
    if (const Value rage = request["怒气"]; !rage.isAbsent())
        run.state.set("怒气", rage);
});

// --- Chests, hidden things and traps

const Command openChest(106, "打开宝箱", [](Request& request) {
    Run run(request.player());
    const Value chest = request["宝箱id"], contents = Data::rules("loot")["宝箱"][chest];
    if (contents.isAbsent() || chest.integer() / 10 != run.floor()) // Chest 23: the best of the second floor.
        throw Refusal("没有这个宝箱！");
    run.close("宝箱", request.square(), "宝箱已经打开了！");
    run.find(request, Goods::roll(request.random(), contents, run.level()), request.square());
    Deeds::tell(request.player(), "开箱");
});

const Command search(106, "解锁隐藏", [](Request& request) {
    const Run run(request.player());
    const double chance = Roles::chance(request.player(), "解锁隐藏");
    const Ref<Map> found = record();
    for (const Value& square : *request.list("坐标")) {
        if (run.state["隐藏"][square].isAbsent())
            run.state["隐藏"].set(square, succeeds(request, chance));
        found->set(square, run.state["隐藏"][square]);
    }
    request.reply->set("解除结果", found);
});

void meetTrap(Request& request, double share) // `share`: of the party's chance to disarm it.
{
    Player& player = request.player();
    Run run(player);
    const Value trap = Data::rules("tower")["陷阱"][request["陷阱id"]];
    if (trap.isAbsent() || request["陷阱id"].integer() != run.floor()) // Each floor has its own kind of trap.
        throw Refusal("没有这个陷阱！");
    run.close("陷阱", request.square(), "陷阱已经失效了！");
    if (succeeds(request, Roles::chance(player, "陷阱解除") * share)) {
        request.reply->set("解除结果", true);
        return;
    }
    std::vector<Value> standing = Roles::party(player);
    std::erase_if(standing, [&](const Value& role) { return Roles::life(role) <= 0; });
    if (standing.empty())
        throw Refusal("没有能行动的佣兵！");
    const Value role = standing[request.random()() % standing.size()];
    const double life = Roles::life(role);
    const double damage = std::min(std::floor(Roles::fullLife(role) * trap["生命比例"].number() / 100), life - 1);
    Roles::setLife(player, role, life - damage);
    request.reply->set("解除结果", false);
    request.reply->set("rid", role["id"]);
    request.reply->set("伤害", damage);
}

// Who looks first has time; who steps on a trap has only his reflexes.
const Command disarmTrap(106, "解除陷阱", [](Request& request) { meetTrap(request, 1); });
const Command stepOnTrap(106, "触发陷阱", [](Request& request) { meetTrap(request, 0.5); });

// --- Statues

const Command wakeStatue(106, "触发神像", [](Request& request) {
    const Run run(request.player());
    if (run.notes["神像"][request.square()]["完毕"] == true)
        throw Refusal("神像已经祝福过了！");
    const Ref<Map> choices = dictionary();
    for (const auto& [number, kind] : *Data::rules("tower")["神像"].to<Ref<Map>>())
        choices->set(number.number(), record({ { "描述", kind["描述"] } }));
    request.reply->set("buff", choices);
});

Value bless(Request& request, const Value& kind, const Value& former)
{
    const Ref<List> blessings = Data::rules("tower")["神像"][kind]["祝福"].to<Ref<List>>();
    Value drawn;
    do
        drawn = blessings->at(static_cast<int>(request.random()() % blessings->items.size()));
    while (drawn["buff"] == former && blessings->length() > 1);
    return drawn;
}

const Command chooseBlessing(106, "神像属性选择", [](Request& request) {
    const Run run(request.player());
    const Value square = request.square(), kind = request["buff"];
    if (const Value former = run.notes["神像"][square]; !former.isAbsent()) { // The player left before he decided.
        if (former["完毕"] == true)
            throw Refusal("神像已经祝福过了！");
        request.reply->set("buff", former["祝福"]);
        return;
    }
    if (Data::rules("tower")["神像"][kind].isAbsent())
        throw Refusal("没有这种祝福！");
    if (run.notes["神像"].isAbsent())
        run.notes.set("神像", record());
    const Value drawn = bless(request, kind, {});
    run.notes["神像"].set(square, record({ { "种类", kind }, { "祝福", drawn }, { "次数", 0 } }));
    request.reply->set("buff", drawn);
});

const Command decideBlessing(106, "神像属性确认", [](Request& request) {
    Run run(request.player());
    const Value statue = run.notes["神像"][request.square()];
    if (statue.isAbsent() || statue["完毕"] == true)
        throw Refusal("神像没有祝福！");
    if (request["抉择"] == "刷新") {
        if (statue["次数"].number() >= Data::rules("tower")["神像重想"].number())
            throw Refusal("神像不愿意再想了！");
        const Value drawn = bless(request, statue["种类"], statue["祝福"]["buff"]);
        statue.set("次数", statue["次数"].number() + 1);
        statue.set("祝福", drawn);
        request.reply->set("buff", drawn);
        return;
    }
    run.close("神像", request.square(), "神像没有祝福！");
    statue.set("完毕", true);
    for (const Value& role : Roles::party(request.player()))
        Roles::change(request.player(), role, { { "能量Buff", statue["祝福"]["buff"] } });
});

// --- Things

const Command pickUp(106, "拾取物品", [](Request& request) {
    Player& player = request.player();
    Run run(player);
    const Ref<List> lying = run.lying(request.square()), wanted = list(), left = list();
    const Ref<List> indexes = request.list("物品");
    for (int index = 0; index < lying->length(); ++index)
        (indexes->indexOf(index) >= 0 ? wanted : left)->add(lying->at(index));
    const Ref<List> refused = Goods::giveWhatFits(player, wanted), taken = list(), shown = list();
    if (refused->length() > 0 && refused->length() == wanted->length())
        throw Refusal("背包空间不足！");
    for (const Value& goods : *wanted)
        (refused->indexOf(goods) >= 0 ? left : taken)->add(goods);
    run.collect(taken);
    run.notes["地上"].set(request.square(), left);
    for (const Value& goods : *left)
        shown->add(Goods::shown(player, goods));
    request.reply->set("剩余", shown);
});

const Command buy(106, "购买商品", [](Request& request) {
    const Run run(request.player());
    const Value offers = run.state["隐藏商人"], id = request["id"];
    if (offers.isAbsent())
        throw Refusal("商人不在这里！");
    offers.set(id, Offers::buy(request.player(), offers, id, request["数量"]));
    request.reply->set("商品", offers);
});

// The price is as much food as the client's question names.
const Command revive(106, "复活佣兵", [](Request& request) {
    Player& player = request.player();
    const Run run(player);
    const Value role = Roles::find(player, request["佣兵id"]), rules = Data::table("SData_Other");
    if (Roles::life(role) > 0)
        throw Refusal("该佣兵不需要复活！");
    const Value food = rules["复活道具id"];
    const double full = Roles::fullLife(role), each = Data::table("SData_Misc")[food]["效果"]["hp"].number();
    Goods::use(
        player, food.integer(), static_cast<int>(std::ceil(full * rules["佣兵复活食物消耗比例"].number() / each)));
    Roles::setLife(player, role, full * Data::rules("tower")["复活生命比例"].number() / 100);
});

const Command leave(106, "离开副本", [](Request& request) {
    const Run run(request.player());
    const Value items = Data::table("SData_Misc");
    for (const auto& [id, item] : *items.to<Ref<Map>>())
        if (item["名称"] == "回城卷轴") {
            Goods::use(request.player(), id.integer());
            run.notes.set("回城", true);
            return;
        }
    throw Refusal("没有回城卷轴！");
});

} // namespace
