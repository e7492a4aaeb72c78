// What heroes wear. Pieces change places between them and the bag.

#include "object/class.h"
#include "object/serial.h"
#include "server/command.h"
#include "server/data.h"
#include "server/goods.h"

namespace {

struct Place {
    Value holder;
    Value key;

    Value content() const { return holder[key]; }
};

// Where a piece belongs on a hero.
Place placeOn(const Value& worn, const Value& type, const Value& piece)
{
    return type == "武器" ? Place{ worn, type } : Place{ worn["防具"], piece["部位"] };
}

Value roleOf(const Request& request)
{
    const Value role = request.player()["佣兵"][request["rid"]];
    if (role.isAbsent())
        throw Refusal("没有这个佣兵！");
    return role;
}

Value slotOf(const Request& request) // In the bag
{
    for (const auto& [slot, thing] : *request.player()["背包"]["详情"].to<Ref<Map>>())
        if (thing["类型"] == request["类型"] && thing["内容"]["id"] == request["eid"])
            return slot;
    throw Refusal("背包中没有这件装备！");
}

bool fits(const Value& piece, const Value& role)
{
    const auto* kinds = piece["职业"].as<List>();
    return kinds && (kinds->at(0) == -1 || kinds->indexOf(role["baseid"]) >= 0);
}

Value inBag(const Value& type, const Value& piece)
{
    piece.set("rid", 0);
    return record({ { "类型", type }, { "内容", piece } });
}

void wear(const Request& request, const Value& worn)
{
    request.player().change("修改佣兵", record({ { request["rid"], record({ { "装备", worn } }) } }));
}

void takeOff(const Request& request, const Value& worn, const Value& type, const Place& place)
{
    Player& player = request.player();
    const int slot = Goods::freeSlot(player, "背包");
    player.change("修改背包", record({ { slot, inBag(type, place.content()) } }));
    place.holder.set(place.key, -1);
    wear(request, worn);
}

} // namespace

static const Command putOn(103, "穿上", [](Request& request) {
    const Value role = roleOf(request), slot = slotOf(request);
    const Value piece = deepCopy(request.player()["背包"]["详情"][slot]["内容"]), worn = deepCopy(role["装备"]);
    if (piece["辨识"] != true)
        throw Refusal("这件装备还没有辨识！");
    if (!fits(piece, role))
        throw Refusal("该佣兵无法使用这件装备！");
    const Place place = placeOn(worn, request["类型"], piece);
    const Value former = place.content();
    request.player().change(
        "修改背包", record({ { slot, former.as<Map>() ? inBag(request["类型"], former) : Value("删除") } }));
    piece.set("rid", request["rid"]);
    place.holder.set(place.key, piece);
    wear(request, worn);
});

static const Command takeOneOff(103, "脱下", [](Request& request) {
    const Value worn = deepCopy(roleOf(request)["装备"]);
    Place found{ worn, "武器" };
    for (const auto& [position, piece] : *worn["防具"].to<Ref<Map>>())
        if (request["类型"] == "防具" && piece["id"] == request["eid"])
            found = { worn["防具"], position };
    if (found.content()["id"] != request["eid"])
        throw Refusal("该佣兵没有穿这件装备！");
    takeOff(request, worn, request["类型"], found);
});

static const Command takeAllOff(103, "全部脱下", [](Request& request) {
    const Value worn = deepCopy(roleOf(request)["装备"]);
    if (worn["武器"].as<Map>())
        takeOff(request, worn, "武器", { worn, "武器" });
    const Ref<List> positions = worn["防具"].to<Ref<Map>>()->keys();
    for (const Value& position : *positions)
        if (worn["防具"][position].as<Map>())
            takeOff(request, worn, "防具", { worn["防具"], position });
});

static const Command identify(103, "辨识", [](Request& request) {
    Player& player = request.player();
    const Value slot = slotOf(request), thing = deepCopy(player["背包"]["详情"][slot]), piece = thing["内容"];
    const Value table = Data::table("SData_Identify");
    Value prices;
    for (const auto& [level, row] : *table.to<Ref<Map>>()) {
        prices = row;
        if (piece["等级"].number() <= level.number())
            break;
    }
    const double price = prices[piece["品质"]].number();
    if (player["gold"].number() < price)
        throw Refusal("金币不足！");
    piece.set("辨识", true);
    player.change("gold", player["gold"].number() - price);
    player.change("修改背包", record({ { slot, thing } }));
});

// The client knows already what it tells here.
static const Command state(
    103, "修改状态", [](Request& request) { roleOf(request).set("当前状态", request["当前状态"]); });
static const Command marks(
    130, "修改状态", [](Request& request) { request.player().values->set("新物品", request["状态"]); });
