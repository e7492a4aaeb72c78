#include "server/goods.h"

#include "object/class.h"
#include "object/serial.h"
#include "server/command.h"
#include "server/data.h"

#include <algorithm>

namespace {

constexpr int knownQuality = 2; // Up to it everybody sees what a piece is.

int nextID(const Player& player)
{
    int last = 0;
    const auto see = [&](const Value& thing) { last = std::max(last, thing["id"].integer()); };
    for (const char* place : { "背包", "仓库" })
        for (const auto& [slot, thing] : *player[place]["详情"].to<Ref<Map>>())
            see(thing["内容"]);
    for (const auto& [id, role] : *player["佣兵"].to<Ref<Map>>()) {
        see(role["装备"]["武器"]);
        for (const auto& [position, piece] : *role["装备"]["防具"].to<Ref<Map>>())
            see(piece);
    }
    return last + 1;
}

bool isEquipment(const Value& type) { return type == "武器" || type == "防具"; }

Value makePiece(const Player& player, const Value& type, const Value& goods)
{
    const Value row = Data::table(type == "武器" ? "SData_Weapon" : "SData_Armor")[goods["baseid"]];
    const Value piece = deepCopy(row);
    const int quality = std::max(1, goods["品质"].integer());
    piece.set("id", nextID(player));
    piece.set("uid", player["uid"]);
    piece.set("baseid", goods["baseid"]);
    piece.set("品质", quality);
    piece.set("基础属性", row["属性"][quality]);
    piece.set("辨识", quality <= knownQuality);
    piece.to<Ref<Map>>()->remove("属性");
    return piece;
}

} // namespace

Ref<Map> Goods::make(const Player& player, const Value& goods)
{
    const Value type = goods["类型"];
    const Value content = isEquipment(type)
        ? makePiece(player, type, goods)
        : Value(record({ { "id", nextID(player) }, { "baseid", goods["baseid"] }, { "数量", goods["数量"] } }));
    return record({ { "类型", type }, { "内容", content } });
}

int Goods::freeSlot(const Player& player, const char* place)
{
    const Value info = player[place];
    const int slots = info["页数"].integer() * info["容量"].integer();
    for (int slot = 1; slot <= slots; ++slot)
        if (info["详情"][slot].isAbsent())
            return slot;
    throw Refusal(std::string(place) + "已满！");
}

void Goods::give(Player& player, const Value& goods, const char* place)
{
    const Value type = goods["类型"];
    if (type == "金币" || type == "钻石") {
        const Text name = type == "金币" ? "gold" : "钻石";
        return player.change(name, player[name.string().c_str()].number() + goods["数量"].number());
    }
    if (type == "角色碎片") {
        const Value count = player["角色碎片"][goods["baseid"]].number() + goods["数量"].number();
        return player.change("修改角色碎片", record({ { goods["baseid"], count } }));
    }
    const Text change = Text("修改") + place;
    if (!isEquipment(type))
        for (const auto& [slot, thing] : *player[place]["详情"].to<Ref<Map>>())
            if (thing["类型"] == type && thing["内容"]["baseid"] == goods["baseid"]) {
                const Value more = deepCopy(thing);
                more["内容"].set("数量", thing["内容"]["数量"].number() + goods["数量"].number());
                return player.change(change, record({ { slot, more } }));
            }
    const Ref<Map> thing = make(player, goods);
    player.change(change, record({ { freeSlot(player, place), thing } }));

    const Value marks = deepCopy(player["新物品"]);
    if (auto* ids = marks[type].as<List>(); ids && change == "修改背包") {
        ids->add(thing->get("内容")["id"]);
        player.change("新物品", marks);
    }
}

Value Goods::worn(const Player& player, const Value& type, const Value& goods, const Value& role)
{
    const Value piece = makePiece(player, type, goods);
    piece.set("rid", role["id"]);
    piece.set("辨识", true);
    return piece;
}
