#include "Games/Tavern/Tavern_BuyWin.h"

#include "Games/Models/ItemModel.h"
#include "Games/Models/views/things/IconModel.h"
#include "Games/Shops/payment.h"
#include "StaticDatas/tables.h"
#include "net/CMD/commands.h"

REFLECT(Tavern_BuyWin, PriceWindow, type, num);

void Tavern_BuyWin::construct(const Function& fun, const Text& pool, int count)
{
    Fun = fun;
    type = pool;
    num = count;
    open("SWF_Tavern", "spr_购买弹窗_" + pool);
}

Value Tavern_BuyWin::price() const { return SData_Shop::getInstance()->Dic[type + "招募券"]; }

void Tavern_BuyWin::onPrice(const Value& price)
{
    const int ticket = SData_Other::getInstance()->Dic[type + "招募券"].integer();
    const Ref<ItemModel> tickets = make<ItemModel>(0, ticket, num);
    own(make<IconModel>(tickets, view->getSprite("icon")));
    controls->setText("tx_数量", num);
    controls->setText("tx_商品名", num);
    controls->setText("tx_价格", price["价格"].number() * num);
    showCurrency(view, price["货币"].text());
}

void Tavern_BuyWin::confirm() { pay<CMD102>({ { "操作", "购买" }, { "类型", type }, { "数量", num } }); }
