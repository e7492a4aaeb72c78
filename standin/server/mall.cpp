/*
 * Finds what a payment or purchase is for, checks its limit and hands over the contents. pay()
 * tries month cards first, then packs of the activities, then the rows of the mall, and counts the
 * payment once one of them has gone through.
 */
#include "server/mall.h"

#include "object/class.h"
#include "object/serial.h"
#include "server/activities.h"
#include "server/command.h"
#include "server/data.h"
#include "server/goods.h"

Value Mall::find(const Value& goods)
{
    const Value all = Data::table("SData_Mall")["商品"];
    for (const Value& row : *all.to<Ref<List>>())
        if (row["商品id"] == goods)
            return row;
    throw Refusal("没有这件商品！");
}

void Mall::deliver(Player& player, const Value& row, int count)
{
    // Single goods become a list of one, so that both kinds share the loop. A pack with 5 of
    // something, bought twice, gives 10.
    const Value contents = row["类型"] == "礼包"
        ? row["礼包"]
        : Value(list({ record({ { "类型", row["类型"] }, { "baseid", row["baseid"] }, { "数量", row["数量"] } }) }));
    for (const Value& one : *contents.to<Ref<List>>()) {
        const Value goods = deepCopy(one);
        goods.set("数量", one["数量"].number() * count);
        Goods::give(player, goods);
    }
}

void Mall::countSale(Player& player, const Value& goods, int count)
{
    const Value all = deepCopy(player["商城"]), sale = all["商城"][goods];
    // Goods without an entry here have no limit. With a limit of 3 and 2 sold, one more passes and
    // two are refused.
    if (sale.isAbsent())
        return;
    const double sold = sale["已购买"].number() + count;
    if (sold > sale["限购数量"].number())
        throw Refusal("已达到限购数量！");
    sale.set("已购买", sold);
    player.change("商城", all);
}

void Mall::pay(Player& player, const Value& goods, double now)
{
    if (const Value card = Data::table("SData_MonthCard")[goods]; !card.isAbsent()) {
        Activities::addMonth(player, goods, now);
    } else if (const Value pack = Data::table("SData_ActivityGoods")[goods]; pack["货币"] == "人民币") {
        Activities::sell(player, goods, now);
    } else if (const Value row = find(goods); row["货币"] != "人民币") {
        throw Refusal("这件商品不用充值！");
    } else if (row["类型"] == "月卡") {
        const Value cards = Data::table("SData_MonthCard");
        Activities::addMonth(player, cards.to<Ref<Map>>()->keyAt(0), now);
    } else {
        const bool isFirst = player["商城"]["首充"][goods] == true;
        if (isFirst) {
            const Value all = deepCopy(player["商城"]);
            all["首充"].set(goods, false);
            // Stored before countSale(), which copies "商城" anew and so keeps the cleared mark.
            player.change("商城", all);
        }
        countSale(player, goods, 1);
        deliver(player, row, isFirst ? 2 : 1);
    }
    Activities::countPayment(player);
}
