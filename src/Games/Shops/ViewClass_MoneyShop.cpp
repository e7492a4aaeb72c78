#include "Games/Shops/ViewClass_MoneyShop.h"

#include "Games/Models/PlayerMain.h"
#include "Games/Models/records.h"
#include "Games/Shops/Shop_BuyBox.h"
#include "Games/Shops/Shop_BuyNumSelect.h"
#include "Games/Shops/Shop_BuyWeekCard.h"
#include "Games/Shops/dataShopOne.h"
#include "Games/Shops/payment.h"
#include "Games/Shops/shopOne.h"
#include "StaticDatas/tables.h"
#include "assets/MySourceManager.h"
#include "net/CMD/commands.h"
#include "object/console.h"
#include "object/statics.h"
#include "shell/MyEventManagerOne.h"
#include "shell/SoundManagerMy.h"
#include "ui/MyView/LayerGpuManager.h"
#include "ui/Tools/AlertSmall.h"
#include "ui/Tools/isAsSeen.h"

REFLECT(ViewClass_MoneyShop, GameWindow, instance);

Ref<ViewClass_MoneyShop> ViewClass_MoneyShop::instance;
static const Statics statics(Lifetime::Restart, ViewClass_MoneyShop::instance);

static constexpr const char* goodsList = "商品";

void ViewClass_MoneyShop::construct(const Function& fun, bool)
{
    if (const Ref<ViewClass_MoneyShop> former = instance)
        former->destroyF();
    instance = this;
    Fun = fun;
    reportAs("商城");
    LayerGpuManager::instance->LayerTop->addChild(this);
    open("SWF_ShopView", "spr_View", { "SWF_IconItem", "SWF_IconMat", "buy" });
}

void ViewClass_MoneyShop::dispose()
{
    const Ref<ViewClass_MoneyShop> kept = this;
    tell();
    if (instance == this)
        instance = nullptr;
    GameWindow::dispose();
}

void ViewClass_MoneyShop::onOpen()
{
    if (!controls->MS)
        return;
    // The cells of all kinds of goods differ in the last part of their names.
    const Text one = controls->MS->getOneClass_ByName(goodsList);
    const std::string prefix = one.string().substr(0, one.string().rfind('_') + 1);
    const Ref<List> rows = list();
    for (const auto& [index, row] : entriesOf(SData_Mall::getInstance()->Dic["商品"])) {
        const Ref<dataShopOne> goods = make<dataShopOne>(row);
        if (!goods->isFitPlatform())
            continue;
        const Ref<SwfSprite> sprite
            = MySourceManager::getInstance()->getSprFromSwf("SWF_ShopView", prefix + goods->goodsType.string());
        if (!sprite) {
            Console::write("商城没有这种商品的格子：" + goods->goodsType);
            continue;
        }
        Arr_one.push_back(own(make<shopOne>(sprite, goods)));
        rows->add(Arr_one.back());
    }
    controls->MS->addSlideMc(goodsList, list({ rows, bind<&ViewClass_MoneyShop::onGoods>(this) }));
    own(make<MyEventManagerOne>())
        ->addListenerF(PlayerMain::changed("Dic_商城"), whileAlive(this, [this] { // Payments change it.
            for (const Ref<shopOne>& cell : Arr_one)
                cell->refresh();
        }));
}

void ViewClass_MoneyShop::onGoods(int index)
{
    if (busy() || index < 0 || index >= static_cast<int>(Arr_one.size()))
        return;
    const Ref<shopOne> cell = Arr_one[index];
    const dataShopOne& goods = *cell->Data;
    if (goods.goodsType == "钻石")
        return buy(cell, 1);
    const Function onCount = busyUntil(whileAlive(this, [this, cell](int count) { buy(cell, count); }));
    if (goods.goodsType == "月卡")
        own(make<Shop_BuyWeekCard>(onCount, goods.contents(), goods.priceType, goods.price));
    else if (goods.goodsType == "礼包")
        own(make<Shop_BuyBox>(onCount, goods.contents(), goods.priceType, goods.price, goods.canMultiBuy));
    else
        own(make<Shop_BuyNumSelect>(onCount,
            make<GameObjectModel>(record({ { "类型", goods.goodsType }, { "数量", goods.goodsNum },
                { "baseid", goods.goodsBaseid }, { "图标", goods.iconUrl } })),
            goods.priceType, goods.price, goods.canMultiBuy));
}

void ViewClass_MoneyShop::buy(const Ref<shopOne>& cell, int count)
{
    if (count <= 0)
        return;
    const dataShopOne& goods = *cell->Data;
    const std::vector<Map::Pair> all = entriesOf(SData_Mall::getInstance()->Dic["商品"]);
    const auto now = std::ranges::find_if(all, [&](const Map::Pair& one) { return one.value["商品id"] == goods.ID; });
    if (!isAsSeen(goods.row, now == all.end() ? Value() : now->value))
        return leave(); // Who comes back sees the new ones.
    if (goods.priceType == "人民币")
        return payFor(goods);
    SoundManagerMy::getInstance()->playSound("buy");
    ask<CMD118>({ { "商品id", goods.ID }, { "数量", count } }, [cell] {
        AlertSmall::showF("购买成功！");
        cell->refresh();
    });
}

void ViewClass_MoneyShop::payFor(const dataShopOne& goods)
{
    const Ref<Map> order = paymentOrder(goods.ID, goods.price, goods.payType);
    order->set("netname", goods.NameNet);
    if (goods.goodsType == "钻石")
        order->set("钻石", goods.goodsNum);
    else
        order->set("name", goods.Name);
    pay(order, "充值失败！", nullptr); // What was bought comes from the server.
}
