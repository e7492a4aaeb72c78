#include "Games/Shops/Shop_BuyBox.h"

#include "Games/Models/views/things/IconModel.h"

REFLECT(Shop_BuyBox, Shop_BuyWindow);
REFLECT(shop_boxOne, GamePanel);

static constexpr const char* rowList = "礼包详情";

void Shop_BuyBox::construct(const Function& fun, const Ref<List>& contents, const Text& currency, int price, bool)
{
    m_contents = contents;
    begin(fun, "spr_弹窗_礼包", currency, price, HeldButtons::Steady);
}

void Shop_BuyBox::onOpen()
{
    Shop_BuyWindow::onOpen();
    whenTappedBeside([this] { leave(0); });
    if (!controls->MS)
        return;
    const Ref<List> rows = list();
    for (const Value& goods : *m_contents)
        rows->add(own(make<shop_boxOne>(controls->MS->getSlideOne_ByNameFromSwf("SWF_ShopView", rowList), goods)));
    controls->MS->addSlideMc(rowList, list({ rows, nullptr }));
}

void shop_boxOne::construct(const Ref<SwfSprite>& row, const Value& goods)
{
    if (!takePlace(row))
        return;
    controls->setText("tx_name", goods["Name"]);
    own(make<IconModel>(goods.object(), view->getSprite("_icon"), "SWF_ShopView"));
}
