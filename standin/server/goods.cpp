/*
 * Turns descriptions of goods into stored things, puts them into bag, storage or purse, takes them
 * out again and sorts them. What a player owns is altered through Player::change, which updates
 * the values and queues the news for the client in one go. The same maps may then lie in both, so
 * a stored thing is copied before a number in it changes. Checks that can refuse come before the
 * first change, so a Refusal leaves the player unaltered.
 */
#include "server/goods.h"

#include "object/class.h"
#include "object/serial.h"
#include "server/command.h"
#include "server/data.h"

#include <algorithm>

namespace {

constexpr int knownQuality = 2; // The quality up to which everybody sees what a piece is.

// One more than the highest id in bag, storage and on the heroes: 3 and 7 in the bag and 9 on a
// hero give 10. Nothing reserves the number until the thing is stored.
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

Value rowOf(const Value& type, const Value& piece)
{
    return Data::table(type == "武器" ? "SData_Weapon" : "SData_Armor")[piece];
}

Value makePiece(const Player& player, const Value& type, const Value& goods)
{
    const Value row = rowOf(type, goods["baseid"]);
    const Value piece = deepCopy(row);
    // Quality is the key into "属性" and the price factors, so anything lower counts as 1. At
    // quality 3, a price of 100 and a factor of 1.5 make 150.
    const int quality = std::max(1, goods["品质"].integer());
    piece.set("id", nextID(player));
    piece.set("uid", player["uid"]);
    piece.set("baseid", goods["baseid"]);
    piece.set("品质", quality);
    piece.set("基础属性", row["属性"][quality]);
    piece.set("售价", row["售价"].number() * Data::rules("shops")["品质售价倍数"][quality].number());
    piece.set("辨识", quality <= knownQuality);
    piece.to<Ref<Map>>()->remove("属性");
    // The copied row still has its extras. Above quality 2 they go, and identify() fetches them
    // from the table again.
    if (quality > knownQuality)
        piece.to<Ref<Map>>()->remove("附加属性");
    return piece;
}

// The name of the purse that holds a currency; null for other goods.
const char* purseOf(const Value& type) { return type == "金币" ? "gold" : type == "钻石" ? "钻石" : nullptr; }

} // namespace

// Writes into the map that is handed in; telling the client is up to the caller. The extras are
// copied, so that the piece shares nothing with the table.
void Goods::identify(const Value& thing)
{
    const Value piece = thing["内容"];
    piece.set("辨识", true);
    if (const Value hidden = rowOf(thing["类型"], piece["baseid"])["附加属性"]; !hidden.isAbsent())
        piece.set("附加属性", deepCopy(hidden));
}

bool Goods::isEquipment(const Value& type) { return type == "武器" || type == "防具"; }

// Builds the thing without storing it. Equipment gets no "数量", so one call makes one piece however
// many are asked for.
Ref<Map> Goods::make(const Player& player, const Value& goods)
{
    const Value type = goods["类型"];
    const Value content = isEquipment(type)
        ? makePiece(player, type, goods)
        : Value(record({ { "id", nextID(player) }, { "baseid", goods["baseid"] }, { "数量", goods["数量"] } }));
    return record({ { "类型", type }, { "内容", content } });
}

// Slots count from 1 over all pages: 2 pages of 20 make 1 to 40. The first gap is taken.
int Goods::freeSlot(const Player& player, const char* place)
{
    const Value info = player[place];
    const int slots = info["页数"].integer() * info["容量"].integer();
    for (int slot = 1; slot <= slots; ++slot)
        if (info["详情"][slot].isAbsent())
            return slot;
    throw Refusal(std::string(place) + "空间不足！");
}

void Goods::give(Player& player, const Value& goods, const char* place)
{
    const Value type = goods["类型"];
    if (const char* purse = purseOf(type))
        return player.change(purse, player[purse].number() + goods["数量"].number());
    if (type == "角色碎片") {
        const Value count = player["角色碎片"][goods["baseid"]].number() + goods["数量"].number();
        return player.change("修改角色碎片", record({ { goods["baseid"], count } }));
    }
    const Text change = Text("修改") + place;
    // A stack has no upper limit here, so a full bag still takes more of what it already holds.
    // Equipment never stacks.
    if (!isEquipment(type))
        for (const auto& [slot, thing] : *player[place]["详情"].to<Ref<Map>>())
            if (thing["类型"] == type && thing["内容"]["baseid"] == goods["baseid"]) {
                const Value more = deepCopy(thing);
                more["内容"].set("数量", thing["内容"]["数量"].number() + goods["数量"].number());
                return player.change(change, record({ { slot, more } }));
            }
    const Ref<Map> thing = make(player, goods);
    player.change(change, record({ { freeSlot(player, place), thing } }));

    // Marks the new thing by its id if its type has a list there. Stacks that merely grew have
    // returned above.
    const Value marks = deepCopy(player["新物品"]);
    if (auto* ids = marks[type].as<List>(); ids && change == "修改背包") {
        ids->add(thing->get("内容")["id"]);
        player.change("新物品", marks);
    }
}

Value Goods::shown(const Player& player, const Value& goods)
{
    if (!isEquipment(goods["类型"]))
        return goods;
    return record({ { "类型", goods["类型"] }, { "属性", makePiece(player, goods["类型"], goods) } });
}

Value Goods::draw(std::mt19937& random, const Value& goods, int level)
{
    const Value type = goods["类型"];
    if (type != "随机武器" && type != "随机防具")
        return goods;
    const bool isWeapon = type == "随机武器";
    const Value table = Data::table(isWeapon ? "SData_Weapon" : "SData_Armor");
    // Keeps the rows of the highest level that is not above the given one. For level 12 and rows
    // of 1, 10, 5, 20 and 10, the first 10 throws out the 1, 5 and 20 are skipped, and the last 10
    // joins.
    double best = 0;
    std::vector<Value> fitting;
    for (const auto& [baseid, row] : *table.to<Ref<Map>>()) {
        const double own = row["等级"].number();
        if (own > level || own < best)
            continue;
        if (own > best)
            fitting.clear();
        best = own;
        fitting.push_back(baseid.number());
    }
    return record({ { "类型", isWeapon ? "武器" : "防具" }, { "baseid", fitting.at(random() % fitting.size()) },
        { "品质", goods["品质"] } });
}

Ref<List> Goods::roll(std::mt19937& random, const Value& chances, int level)
{
    const Ref<List> found = list();
    // Each entry has its own draw from 0 to 99, so several or none may come out: 30 wins with 0 to
    // 29, and 100 always.
    for (const Value& one : *chances.to<Ref<List>>())
        if (random() % 100 < one["几率"].number()) {
            const Value goods = deepCopy(one);
            goods.to<Ref<Map>>()->remove("几率");
            found->add(draw(random, goods, level));
        }
    return found;
}

Ref<List> Goods::giveWhatFits(Player& player, const Ref<List>& goods)
{
    const Ref<List> rest = list();
    // Goes on after a refusal, since later goods may still join a stack or go into a purse.
    for (const Value& one : *goods)
        try {
            give(player, one);
        } catch (const Refusal&) {
            rest->add(one);
        }
    return rest;
}

void Goods::pay(Player& player, const Value& currency, double price)
{
    const char* purse = purseOf(currency);
    if (!purse || player[purse].number() < price)
        throw Refusal(currency.toText().string() + "不足！");
    if (price > 0)
        player.change(purse, player[purse].number() - price);
}

int Goods::count(const Player& player, int item)
{
    double all = 0;
    for (const auto& [slot, thing] : *player["背包"]["详情"].to<Ref<Map>>())
        if (thing["类型"] == "道具" && thing["内容"]["baseid"] == item)
            all += thing["内容"]["数量"].number();
    return static_cast<int>(all);
}

void Goods::use(Player& player, int item, int count)
{
    if (Goods::count(player, item) < count)
        throw Refusal(Data::table("SData_Misc")[item]["名称"].toText().string() + "不足！");
    const Ref<Map> bag = player["背包"]["详情"].to<Ref<Map>>();
    // A copy of the keys, because takeFrom() removes entries from this very map during the loop.
    const Ref<List> slots = bag->keys();
    for (const Value& slot : *slots)
        if (const Value thing = bag->get(slot); thing["类型"] == "道具" && thing["内容"]["baseid"] == item) {
            // For 5 out of stacks of 3 and 4 this takes 3, then 2. From there on it is 0, which
            // takeFrom() ignores.
            const int taken = std::min(count, thing["内容"]["数量"].integer());
            takeFrom(player, "背包", slot, taken);
            count -= taken;
        }
}

void Goods::takeFrom(Player& player, const char* place, const Value& slot, int count)
{
    if (count <= 0)
        return;
    const Value thing = player[place]["详情"][slot];
    const double left = thing["内容"]["数量"].number() - count;
    Value rest = "删除";
    if (left > 0) { // Equipment has no "数量".
        rest = deepCopy(thing);
        rest["内容"].set("数量", left);
    }
    player.change(Text("修改") + place, record({ { slot, rest } }));
}

void Goods::takeBack(Player& player, const Value& goods)
{
    const Value type = goods["类型"];
    if (const char* purse = purseOf(type))
        return player.change(purse, std::max(0.0, player[purse].number() - goods["数量"].number()));
    double left = isEquipment(type) ? 1 : goods["数量"].number();
    const Ref<Map> bag = player["背包"]["详情"].to<Ref<Map>>();
    const Ref<List> slots = bag->keys();
    for (int index = slots->length() - 1; index >= 0 && left > 0; --index) { // The last came last.
        const Value thing = bag->get(slots->at(index)), content = thing["内容"];
        // Worn pieces stay, and equipment must match in quality too. Taking back 5 from a last
        // stack of 2 and an earlier one of 10 leaves 7 in the earlier.
        if (thing["类型"] != type || content["baseid"] != goods["baseid"] || content["rid"].number() > 0
            || (isEquipment(type) && content["品质"] != goods["品质"]))
            continue;
        const double taken = isEquipment(type) ? 1 : std::min(left, content["数量"].number());
        takeFrom(player, "背包", slots->at(index), static_cast<int>(taken));
        left -= taken;
    }
}

Value Goods::slotOf(const Player& player, const Value& id)
{
    for (const auto& [slot, thing] : *player["背包"]["详情"].to<Ref<Map>>())
        if (thing["类型"] == "道具" && thing["内容"]["id"] == id)
            return slot;
    throw Refusal("背包中没有这件道具！");
}

void Goods::move(Player& player, const char* from, const char* to, const Value& slot, int count)
{
    const Value thing = player[from]["详情"][slot], type = thing["类型"], content = thing["内容"];
    if (!thing.as<Map>())
        throw Refusal("这里没有物品！");
    if (content["rid"].number() > 0)
        throw Refusal("正在装备的物品不能存放！");
    const bool isPiece = isEquipment(type);
    if (!isPiece && (count < 1 || count > content["数量"].number()))
        throw Refusal("物品数量不足！");
    // A piece goes over as it is and keeps its id. Stacks go through give(), which joins them to a
    // stack there or makes a new one with a new id.
    if (isPiece) {
        const int place = freeSlot(player, to);
        player.change(Text("修改") + to, record({ { place, thing } }));
    } else {
        give(player, record({ { "类型", type }, { "baseid", content["baseid"] }, { "数量", count } }), to);
    }
    // Comes last, so that a full target has thrown already and the source still has everything.
    takeFrom(player, from, slot, count);
}

void Goods::tidy(Player& player, const char* place)
{
    const Ref<Map> before = deepCopy(player[place]["详情"]).to<Ref<Map>>();
    std::vector<Value> things;
    for (const auto& [slot, thing] : *before) {
        const auto isSame = [&, &thing = thing](const Value& other) {
            return !isEquipment(thing["类型"]) && other["类型"] == thing["类型"]
                && other["内容"]["baseid"] == thing["内容"]["baseid"];
        };
        if (const auto stack = std::ranges::find_if(things, isSame); stack != things.end()) {
            // Changing the stack in place would change it in "before" as well, and the comparison
            // below would miss it. Stacks of 3 and 4 become 7 under the id of the first.
            const Value more = deepCopy(*stack);
            more["内容"].set("数量", more["内容"]["数量"].number() + thing["内容"]["数量"].number());
            *stack = more;
        } else if (thing.as<Map>()) {
            things.push_back(thing);
        }
    }
    // Things to use first, then what can be worn: by its worth, and what is worn last.
    const auto order = [](const Value& thing) {
        // Unknown kinds come after these four. Negated numbers put the highest first, false comes
        // before true, and the id settles what is otherwise equal.
        static constexpr std::string_view kinds[] = { "道具", "武器", "防具", "素材" };
        const Value content = thing["内容"];
        return std::tuple(std::ranges::find(kinds, thing["类型"].view()) - kinds, content["rid"].number() > 0,
            -content["品质"].integer(), -content["等级"].integer(), content["baseid"].integer(),
            content["id"].integer());
    };
    std::ranges::stable_sort(things, {}, order);

    // Sends differences alone. Five things in slots 1, 2, 4, 7 and 9 move to 1 to 5, so 7 and 9
    // are deleted, and of the first five slots those are set whose content differs.
    const Ref<Map> changes = dictionary();
    for (const auto& [slot, thing] : *before)
        if (slot.number() > static_cast<double>(things.size()))
            changes->set(slot.number(), "删除");
    for (int index = 0; index < static_cast<int>(things.size()); ++index)
        if (before->get(index + 1) != things[static_cast<std::size_t>(index)])
            changes->set(index + 1, things[static_cast<std::size_t>(index)]);
    if (changes->size() > 0)
        player.change(Text("修改") + place, changes);
}

void Goods::addPage(Player& player, const char* place)
{
    // The present number of pages is the key: with 2 pages, entry 2 has the price of the third.
    const Value pages = player[place]["页数"], price = Data::table("SData_Shop")["背包解锁"][place][pages];
    if (price.isAbsent())
        throw Refusal(std::string(place) + "已经不能再扩大了！");
    pay(player, price["货币"], price["价格"].number());
    // Player::change puts "页数" beside "详情", not among the slots.
    player.change(Text("修改") + place, record({ { "页数", pages.number() + 1 } }));
}
