// Bag and storage.

#include "object/class.h"
#include "server/command.h"
#include "server/data.h"
#include "server/goods.h"

namespace {

const Command tidyBag(104, "整理", [](Request& request) { Goods::tidy(request.player(), "背包"); });
const Command tidyStorage(109, "整理", [](Request& request) { Goods::tidy(request.player(), "仓库"); });
const Command enlargeBag(104, "解锁", [](Request& request) { Goods::addPage(request.player(), "背包"); });
const Command enlargeStorage(109, "解锁", [](Request& request) { Goods::addPage(request.player(), "仓库"); });

int countOf(const Request& request) { return request["数量"].isAbsent() ? 1 : request["数量"].integer(); }

const Command store(109, "存放",
    [](Request& request) { Goods::move(request.player(), "背包", "仓库", request["背包"], countOf(request)); });
const Command fetch(109, "取出",
    [](Request& request) { Goods::move(request.player(), "仓库", "背包", request["仓库"], countOf(request)); });

// The request names one slot with a count, or a list of slots whose whole contents go.
template <class Use>
void useUp(Request& request, const char* refusal, const Use& use)
{
    Player& player = request.player();
    const Value where = request["位置"];
    const Ref<List> slots = where.as<List>() ? Ref<List>(where.as<List>()) : list({ where });
    for (const Value& slot : *slots) {
        const Value thing = player["背包"]["详情"][slot], content = thing["内容"];
        if (!thing.as<Map>())
            throw Refusal("这里没有物品！");
        if (content["rid"].number() > 0)
            throw Refusal(refusal);
        const int stack = Goods::isEquipment(thing["类型"]) ? 1 : content["数量"].integer();
        const int count = where.as<List>() ? stack : countOf(request);
        if (count < 1 || count > stack)
            throw Refusal("物品数量不足！");
        use(thing, count);
        Goods::takeFrom(player, "背包", slot, count);
    }
}

const Command sell(104, "出售", [](Request& request) {
    double gold = 0;
    useUp(request, "正在装备的物品不能出售！", [&](const Value& thing, int count) {
        const Value content = thing["内容"];
        const Value price = Goods::isEquipment(thing["类型"])
            ? content["售价"]
            : Data::table(thing["类型"] == "道具" ? "SData_Misc" : "SData_Material")[content["baseid"]]["售价"];
        if (!(price.number() > 0))
            throw Refusal("这件物品不能出售！");
        gold += price.number() * count;
    });
    request.player().change("gold", request.player()["gold"].number() + gold);
});

const Command discard(
    104, "丢弃", [](Request& request) { useUp(request, "正在装备的物品不能丢弃！", [](const Value&, int) {}); });

} // namespace
