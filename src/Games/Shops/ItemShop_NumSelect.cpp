#include "Games/Shops/ItemShop_NumSelect.h"

#include "Games/Models/views/things/IconModel.h"
#include "Games/Shops/HeldButtons.h"
#include "Games/Shops/payment.h"

REFLECT(ItemShop_NumSelect, GameWindow);

void ItemShop_NumSelect::construct(
    const Ref<SwfSprite>& sprite, const Value& goods, int max, int price, const Text& currency, const Function& fun)
{
    Fun = fun;
    maxNum = max;
    priceOne = price;
    show(sprite);
    own(make<IconModel>(goods.object(), view->getSprite("_icon")))->openOnTap();
    controls->setText("tx_name", goods["Name"]);
    showCurrency(view, currency);
    own(make<HeldButtons>(controls, HeldButtons::PerSecond, bind<&ItemShop_NumSelect::change>(this)));
    change(0);
}

void ItemShop_NumSelect::change(int by)
{
    nowNum = std::max(std::min(nowNum + by, maxNum), 1);
    controls->setText("tx_num", Value(nowNum).toText() + "/" + Value(maxNum).toText());
    controls->setText("tx_price", static_cast<double>(nowNum) * priceOne);
}

void ItemShop_NumSelect::onButton(const Text& name)
{
    if (name == "btn_确定" || name == "btn_取消")
        leave(name == "btn_确定" ? nowNum : 0);
}
