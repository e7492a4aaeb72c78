#include "Games/Shops/ViewClass_FubenShop.h"

#include "Games/Fuben/ViewClass_Fuben.h"
#include "net/CMD/commands.h"

REFLECT(ViewClass_FubenShop, ShopWindow);

void ViewClass_FubenShop::construct(const Function& fun)
{
    Fun = fun;
    open("SWF_ItemShop", "spr_View隐藏商人", { "SWF_IconArm", "SWF_IconItem", "SWF_IconMat", "SWF_IconWea" });
}

Value ViewClass_FubenShop::goods() const { return ViewClass_Fuben::infoShop; }

void ViewClass_FubenShop::buy(int id, int count)
{
    ask<CMD106>(
        { { "操作", "购买商品" }, { "id", id }, { "数量", count } }, bind<&ViewClass_FubenShop::onBought>(this));
}

void ViewClass_FubenShop::onBought(const Value& reply)
{
    ViewClass_Fuben::infoShop = reply["商品"].isAbsent() ? Value(nullptr) : reply["商品"];
    showGoods();
}
