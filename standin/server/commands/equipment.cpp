// What heroes wear.

#include "server/equipment.h"

#include "object/class.h"
#include "object/serial.h"
#include "server/command.h"
#include "server/data.h"
#include "server/deeds.h"
#include "server/goods.h"
#include "server/roles.h"

static Value slotOf(const Request& request) // The thing's slot in the bag
{
    for (const auto& [slot, thing] : *request.player()["背包"]["详情"].to<Ref<Map>>())
        if (thing["类型"] == request["类型"] && thing["内容"]["id"] == request["eid"])
            return slot;
    throw Refusal("背包中没有这件装备！");
}

static const Command putOn(103, "穿上", [](Request& request) {
    const Value role = Roles::find(request.player(), request["rid"]), slot = slotOf(request);
    const Value piece = request.player()["背包"]["详情"][slot]["内容"];
    if (piece["辨识"] != true)
        throw Refusal("这件装备还没有辨识！");
    if (!Equipment::fits(piece, role))
        throw Refusal("该佣兵无法使用这件装备！");
    Equipment::wear(request.player(), role, slot);
    Deeds::tell(request.player(), "穿戴");
});

static const Command takeOneOff(103, "脱下", [](Request& request) {
    const Value role = Roles::find(request.player(), request["rid"]);
    const Value piece = request.player()["背包"]["详情"][slotOf(request)]["内容"];
    if (piece["rid"] != role["id"])
        throw Refusal("该佣兵没有穿这件装备！");
    Equipment::takeOff(request.player(), role, piece);
});

static const Command takeAllOff(103, "全部脱下",
    [](Request& request) { Equipment::takeAllOff(request.player(), Roles::find(request.player(), request["rid"])); });

static const Command identify(103, "辨识", [](Request& request) {
    Player& player = request.player();
    const Value slot = slotOf(request), thing = deepCopy(player["背包"]["详情"][slot]), piece = thing["内容"];
    if (piece["辨识"] == true)
        throw Refusal("这件装备已经辨识过了！");
    const Value table = Data::table("SData_Identify");
    Value prices;
    for (const auto& [level, row] : *table.to<Ref<Map>>()) {
        prices = row;
        if (piece["等级"].number() <= level.number())
            break;
    }
    Goods::pay(player, "金币", prices[piece["品质"]].number());
    Goods::identify(thing);
    player.change("修改背包", record({ { slot, thing } }));
});

// The client knows already what it tells here.
static const Command state(
    103, "修改状态", [](Request& request) { Roles::hearState(request.player(), request["rid"], request["当前状态"]); });
static const Command marks(
    130, "修改状态", [](Request& request) { request.player().values->set("新物品", request.map("状态")); });
