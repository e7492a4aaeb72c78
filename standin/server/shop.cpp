#include "server/shop.h"

#include "object/class.h"
#include "object/serial.h"
#include "server/data.h"
#include "server/goods.h"
#include "server/offers.h"
#include "server/roles.h"

void Shop::restock(Player& player, std::mt19937& random)
{
    const Value rules = Data::rules("shops")["商店"];
    const Ref<List> rows = rules["商品"].to<Ref<List>>()->concat({});
    const int level = Roles::main(player)["等级"].integer();
    for (const Value& kind : *rules["装备"].to<Ref<List>>()) {
        const bool isWeapon = kind["类型"] == "武器";
        const Value drawn = Goods::draw(
            random, record({ { "类型", isWeapon ? "随机武器" : "随机防具" }, { "品质", kind["品质"] } }), level);
        const Value row = Data::table(isWeapon ? "SData_Weapon" : "SData_Armor")[drawn["baseid"]];
        drawn.set("数量", 1);
        drawn.set("货币", kind["货币"]);
        drawn.set("单价", row["售价"].number() * kind["售价倍数"].number());
        drawn.set("权重", kind["权重"]);
        if (!kind["探索值"].isAbsent())
            drawn.set("探索值", kind["探索值"]);
        rows->add(drawn);
    }
    const Value all = deepCopy(player["商城"]);
    all["商店"].set("商品", Offers::pick(player, random, rows, rules["格数"].integer()));
    player.change("商城", all);
}
