/*
 * Lays out goods by weighted chance and sells from them. The stock belongs to the caller: buy()
 * leaves the offers as they are and returns the reduced record to be stored.
 */
#include "server/offers.h"

#include "object/class.h"
#include "object/serial.h"
#include "server/command.h"
#include "server/deeds.h"
#include "server/goods.h"

Ref<Map> Offers::pick(const Player& player, std::mt19937& random, const Value& rows, int count)
{
    std::vector<Value> known;
    for (const Value& row : *rows.to<Ref<List>>())
        if (const Value from = row["探索值"]; from.isAbsent() || from.number() <= player["探索值"].number())
            known.push_back(row);
    const Ref<Map> offers = dictionary();
    while (offers->size() < count && !known.empty()) {
        // Added up anew each round, as the picked row is gone. With weights 5, 3 and 2, a draw of
        // 6 passes the first, leaves 1, and stops at the second.
        unsigned all = 0;
        for (const Value& row : known)
            all += row["权重"].integer();
        unsigned drawn = random() % all;
        auto row = known.begin();
        for (; drawn >= static_cast<unsigned>((*row)["权重"].integer()); ++row)
            drawn -= (*row)["权重"].integer();
        const Ref<Map> offer = deepCopy(*row).to<Ref<Map>>();
        offer->remove("权重");
        offer->remove("探索值");
        offers->set(offers->size() + 1, offer);
        known.erase(row);
    }
    return offers;
}

Value Offers::buy(Player& player, const Value& offers, const Value& id, const Value& count)
{
    const Value offer = deepCopy(offers[id]);
    if (!offer.as<Map>())
        throw Refusal("没有这件商品！");
    const int wanted = count.integer();
    if (wanted < 1 || wanted > offer["数量"].number())
        throw Refusal("商品数量不足！");
    Goods::pay(player, offer["货币"], offer["单价"].number() * wanted);
    const Value goods = deepCopy(offer);
    goods.set("数量", wanted);
    // Goods::give makes one piece of equipment per call, whatever the number says, but adds a
    // whole stack at once.
    for (int piece = 0; piece < (Goods::isEquipment(offer["类型"]) ? wanted : 1); ++piece)
        Goods::give(player, goods);
    Deeds::tell(player, "购买");
    offer.set("数量", offer["数量"].number() - wanted);
    return offer;
}
