#include "Games/Shops/Shop_BuyNumSelect.h"

#include "Games/Models/views/things/IconModel.h"

REFLECT(Shop_BuyNumSelect, Shop_BuyWindow);

void Shop_BuyNumSelect::construct(
    const Function& fun, const Ref<GameObjectModel>& goods, const Text& currency, int price, bool 多选)
{
    m_goods = goods;
    begin(fun, 多选 ? "spr_弹窗_选数量" : "spr_弹窗_不选数量", currency, price, HeldButtons::Growing);
}

void Shop_BuyNumSelect::onOpen()
{
    Shop_BuyWindow::onOpen();
    controls->setText("tx_name", m_goods->Name());
    own(make<IconModel>(m_goods, view->getSprite("_icon"), "SWF_ShopView"))->openOnTap();
    whenTapped(view, [this] { leave(0); });
}
