#include "Games/Shops/ShopWindow.h"

#include "Games/Models/views/UserInfoModel.h"
#include "Games/Models/views/things/PackageModel.h"
#include "Games/Models/views/things/ThingDetails.h"
#include "Games/Shops/ItemShop_GoodsOne.h"
#include "Games/Shops/ItemShop_NumSelect.h"
#include "assets/MySourceManager.h"
#include "net/CMD/commands.h"
#include "ui/Tools/isAsSeen.h"

REFLECT(ShopWindow, GameWindow);

ShopWindow::ShopWindow() = default;
ShopWindow::~ShopWindow() = default;

void ShopWindow::onOpen()
{
    own(make<UserInfoModel>(view->getSprite("_账号信息")));
    for (int number = 1;; ++number) {
        const Ref<SwfSprite> sprite = view->getSprite("mc" + std::to_string(number));
        if (!sprite)
            break;
        Arr_one.push_back(own(make<ItemShop_GoodsOne>(sprite, bind<&ShopWindow::onGoods>(this))));
        Arr_one.back()->ID = number;
    }
    showGoods();
    m_bag = own(make<PackageModel>(view->getSprite("_背包")));
    m_bag->onCanSoldF();
    m_details = own(make<ThingDetails>(view, m_bag, "spr_卖出", bind<&ShopWindow::sell>(this)));
    m_bag->FunSelect = bind<&ThingDetails::select>(m_details.get());
}

void ShopWindow::showGoods()
{
    const Value all = goods();
    for (const Ref<ItemShop_GoodsOne>& cell : Arr_one)
        cell->setInfo(all[cell->ID]);
}

// One window at a time, in front of everything: the others would count on behind it. The server may lay out other goods
// meanwhile, and is told no more than the cell's number: the player buys what he was asked about, or nothing.
void ShopWindow::onGoods(const Ref<ItemShop_GoodsOne>& cell)
{
    const Value wanted = goods()[cell->ID];
    cell->setInfo(wanted);
    const Function onCount = busyUntil(whileAlive(this, [this, id = cell->ID, wanted](int count) {
        if (count <= 0)
            return;
        if (isAsSeen(wanted, goods()[id]))
            buy(id, count);
        else
            showGoods();
    }));
    addChild(own(make<ItemShop_NumSelect>(MySourceManager::getInstance()->getSprFromSwf("SWF_ItemShop", "spr_V数量"),
        cell->Obj, cell->Num, cell->Price, cell->PriceType, onCount)));
}

void ShopWindow::sell()
{
    ask<CMD104>({ { "操作", "出售" }, { "位置", m_bag->getNowPo() }, { "数量", 1 } },
        bind<&ThingDetails::again>(m_details.get()), bind<&ThingDetails::close>(m_details.get()));
}
