#include "Games/Shops/ViewClass_ItemShop.h"

#include "Games/Models/PlayerMain.h"
#include "StaticDatas/SData_EventNames.h"
#include "StaticDatas/tables.h"
#include "display/stage.h"
#include "net/CMD/commands.h"
#include "shell/MainManager.h"
#include "shell/MyEventManagerOne.h"
#include "shell/SoundManagerMy.h"
#include "ui/Effect/MyViewEffect.h"
#include "ui/MyView/BTN_Gpu.h"
#include "ui/Tools/isAsSeen.h"

REFLECT(ViewClass_ItemShop, ShopWindow);

void ViewClass_ItemShop::construct(const Value& info)
{
    Fun = info["fun"].function();
    reportAs("商店");
    const bool isPlacedByCaller = info["from"] == "TownUI";
    open("SWF_ItemShop", "spr_View",
        { "SWF_IconArm", "SWF_IconItem", "SWF_IconMat", "SWF_IconWea", "shangdian", "buy" });
    if (isPlacedByCaller)
        removeFromParent();
}

void ViewClass_ItemShop::dispose()
{
    if (isRetired())
        return;
    ShopWindow::dispose();
    MainManager::getInstence()->MEM->dispatchF(SData_EventNames::ItemShop_离开);
}

void ViewClass_ItemShop::onOpen()
{
    SoundManagerMy::getInstance()->playSound("shangdian");
    if (const Ref<BTN_Gpu> button = controls->MBC ? controls->MBC->getBtnByName("btn_刷新") : nullptr)
        m_price = own(make<MyViewNumsController>(button->MC.to<Ref<Container>>()));
    ShopWindow::onOpen();
    own(make<MyEventManagerOne>())
        ->addListenerF(PlayerMain::changed("Dic_商城"), bind<&ViewClass_ItemShop::showGoods>(this));
    own(make<MyViewEffect>(view, busyUntil(), SData_viewAniConfig::getInstance()->Dic["ViewClass_ItemShop"]));
}

Value ViewClass_ItemShop::goods() const { return PlayerMain::getInstance()->Dic_商城["商店"]["商品"]; }

static int refreshPrice()
{
    const bool isFree = PlayerMain::getInstance()->Dic_商城["免费刷新次数"].number() > 0;
    return isFree ? 0 : SData_Shop::getInstance()->Dic["商店刷新价格"].integer();
}

void ViewClass_ItemShop::showGoods()
{
    ShopWindow::showGoods();
    m_refreshPrice = refreshPrice();
    if (m_price)
        m_price->onShowF("num_price", m_refreshPrice);
}

void ViewClass_ItemShop::refresh()
{
    if (!isAsSeen(m_refreshPrice, refreshPrice(), "价格"))
        return showGoods();
    ask<CMD105>({ { "操作", "刷新" } }, whileAlive(this, [this] {
        showGoods();
        Screen::current().coverTouches(); // The second tap of a double one would pay for goods that nobody saw.
    }));
}

void ViewClass_ItemShop::onButton(const Text& name)
{
    if (name == "btn_刷新")
        refresh();
    else
        ShopWindow::onButton(name);
}

void ViewClass_ItemShop::buy(int id, int count)
{
    SoundManagerMy::getInstance()->playSound("buy");
    ask<CMD105>({ { "操作", "购买" }, { "id", id }, { "数量", count } }, bind<&ViewClass_ItemShop::showGoods>(this));
}
