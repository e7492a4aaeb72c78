#include "server/equipment.h"

#include "object/class.h"
#include "object/serial.h"

namespace {

// The client hears of the change as a whole, with the armour that stays: its entries are told, and -1 empties a place.
void putInto(Player& player, const Value& role, const Value& type, const Value& position, const Value& piece)
{
    const Value worn = deepCopy(role["装备"]);
    if (type == "武器")
        worn.set(type, piece);
    else
        worn["防具"].set(position, piece);
    player.change("修改佣兵", record({ { role["id"], record({ { "装备", worn } }) } }));
}

void mark(Player& player, const Value& type, const Value& id, const Value& owner)
{
    for (const auto& [slot, thing] : *player["背包"]["详情"].to<Ref<Map>>())
        if (thing["类型"] == type && thing["内容"]["id"] == id) {
            const Value marked = deepCopy(thing);
            marked["内容"].set("rid", owner);
            return player.change("修改背包", record({ { slot, marked } }));
        }
}

Value typeOf(const Value& piece) { return piece["部位"].isAbsent() ? "武器" : "防具"; }

} // namespace

bool Equipment::fits(const Value& piece, const Value& role)
{
    const auto* kinds = piece["职业"].as<List>();
    return kinds && (kinds->at(0) == -1 || kinds->indexOf(role["baseid"]) >= 0);
}

void Equipment::wear(Player& player, const Value& role, const Value& slot)
{
    const Value thing = deepCopy(player["背包"]["详情"][slot]), type = thing["类型"], piece = thing["内容"];
    if (const Value owner = player["佣兵"][piece["rid"]]; !owner.isAbsent())
        takeOff(player, owner, piece);
    const Value worn = role["装备"];
    if (const Value former = type == "武器" ? worn["武器"] : worn["防具"][piece["部位"]]; former.as<Map>())
        mark(player, type, former["id"], 0);
    piece.set("rid", role["id"]);
    player.change("修改背包", record({ { slot, thing } }));
    putInto(player, role, type, piece["部位"], deepCopy(piece));
}

void Equipment::takeOff(Player& player, const Value& role, const Value& piece)
{
    const Value type = typeOf(piece);
    mark(player, type, piece["id"], 0);
    putInto(player, role, type, piece["部位"], -1);
}

void Equipment::takeAllOff(Player& player, const Value& role)
{
    if (const Value weapon = role["装备"]["武器"]; weapon.as<Map>())
        takeOff(player, role, weapon);
    const Ref<Map> armour = deepCopy(role["装备"]["防具"]).to<Ref<Map>>();
    for (const auto& [position, piece] : *armour)
        if (piece.as<Map>())
            takeOff(player, role, piece);
}
