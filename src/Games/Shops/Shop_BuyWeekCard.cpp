#include "Games/Shops/Shop_BuyWeekCard.h"

#include "ui/MyView/LayerGpuManager.h"

REFLECT(Shop_BuyWeekCard, GameWindow);

void Shop_BuyWeekCard::construct(const Function& fun, const Ref<List>&, const Text&, int)
{
    Fun = fun;
    LayerGpuManager::instance->LayerTop->addChild(this);
    open("SWF_ShopView", "spr_弹窗_周卡");
}

void Shop_BuyWeekCard::onOpen()
{
    whenTapped(view, [this] { leave(0); });
}
