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

void Tavern_BuyWin::onOpen()
{
    const Text ticket = type + "招募券";
    const Ref<ItemModel> tickets = make<ItemModel>(0, SData_Other::getInstance()->Dic[ticket].integer(), num);
    own(make<IconModel>(tickets, view->getSprite("icon")));
    controls->setText("tx_数量", num);
    controls->setText("tx_商品名", num);
    const Value price = SData_Shop::getInstance()->Dic[ticket];
    controls->setText("tx_价格", price["价格"].number() * num);
    showCurrency(view, price["货币"].text());
}

void Tavern_BuyWin::confirm() { pay<CMD102>({ { "操作", "购买" }, { "类型", type }, { "数量", num } }); }
