// Gems in the sockets of heroes, and better ones made from several.

#include "object/class.h"
#include "object/serial.h"
#include "server/command.h"
#include "server/data.h"
#include "server/deeds.h"
#include "server/goods.h"
#include "server/roles.h"

#include <algorithm>

namespace {

constexpr int groups = 3, sockets = 3;

Value kindOf(const Value& gem)
{
    const Value kinds = Data::table("SData_Gemstone")["可镶嵌"];
    for (const auto& [kind, gems] : *kinds.to<Ref<Map>>())
        if (gems.to<Ref<List>>()->indexOf(gem) >= 0)
            return kind;
    throw Refusal("这不是宝石！");
}

Value giveBack(Player& player, const Value& gem)
{
    if (gem.number() > 0)
        Goods::give(player, record({ { "类型", "道具" }, { "baseid", gem }, { "数量", 1 } }));
    return -1;
}

struct Socket {
    explicit Socket(const Request& request)
        : role(Roles::find(request.player(), request["佣兵id"])),
          all(deepCopy(role["宝石"])),
          position(request["孔位"].integer())
    {
        const int group = request["主孔"].integer();
        if (group < 1 || group > groups || position < 0 || position >= sockets)
            throw Refusal("没有这个孔位！");
        if (all[group].isAbsent())
            all.set(group, list());
        gems = all[group].to<Ref<List>>();
        while (gems->length() < sockets)
            gems->add(-1);
    }
    const Value role, all;
    const int position;
    Ref<List> gems; // The group's gems: the main one, then the others.
};

const Command putIn(113, "装上", [](Request& request) {
    Player& player = request.player();
    const Socket socket(request);
    const Value slot = Goods::slotOf(player, request["宝石id"]), gem = player["背包"]["详情"][slot]["内容"]["baseid"];
    const Value kind = kindOf(gem), main = socket.gems->at(0);
    if (socket.position > 0 && !(main.number() > 0))
        throw Refusal("请先镶嵌主孔！");
    for (int other = 0; other < sockets; ++other)
        if (other != socket.position && socket.gems->at(other).number() > 0 && kindOf(socket.gems->at(other)) != kind)
            throw Refusal("同一组只能镶嵌同类宝石！");
    Goods::takeFrom(player, "背包", slot, 1);
    giveBack(player, socket.gems->at(socket.position));
    socket.gems->put(socket.position, gem);
    Roles::change(player, socket.role, { { "宝石", socket.all } });
    Deeds::tell(player, "镶嵌");
});

const Command takeOut(113, "取下", [](Request& request) {
    Player& player = request.player();
    const Socket socket(request);
    if (!(socket.gems->at(socket.position).number() > 0))
        throw Refusal("这个孔位没有宝石！");
    // The other gems have no hold without the main one.
    for (int position = socket.position; position < (socket.position == 0 ? sockets : socket.position + 1); ++position)
        socket.gems->put(position, giveBack(player, socket.gems->at(position)));
    Roles::change(player, socket.role, { { "宝石", socket.all } });
});

const Command merge(112, [](Request& request) {
    Player& player = request.player();
    const Value gem = request["素材baseid"], rule = Data::table("SData_Gemstone")["宝石合成"][gem];
    constexpr int most = 100000; // The cost of so many can still be counted.
    const int wanted = std::min(request["目标数量"].integer(), most);
    if (rule.isAbsent())
        throw Refusal("这颗宝石不能合成！");
    if (wanted < 1)
        throw Refusal("请选择数量！");
    Goods::use(player, gem.integer(), rule["数量消耗"].integer() * wanted);
    Goods::pay(player, "金币", rule["金币消耗"].number() * wanted);
    int made = 0;
    for (int index = 0; index < wanted; ++index)
        made += request.random()() % 100 < rule["成功率"].number();
    if (made > 0)
        Goods::give(player,
            record({ { "类型", "道具" }, { "baseid", Data::table("SData_Misc")[gem]["next"] }, { "数量", made } }));
    Deeds::tell(player, "合成");
    request.reply->set("成功数量", made);
    request.reply->set("失败数量", wanted - made);
});

} // namespace
