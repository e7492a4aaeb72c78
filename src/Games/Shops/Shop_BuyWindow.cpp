#include "Games/Shops/Shop_BuyWindow.h"

#include "Games/Shops/payment.h"
#include "ui/MyView/LayerGpuManager.h"

REFLECT(Shop_BuyWindow, GameWindow);

static constexpr const char* confirm = "btn_确定购买";

void Shop_BuyWindow::begin(
    const Function& fun, const Text& symbol, const Text& currency, int onePrice, HeldButtons::Pace pace)
{
    Fun = fun;
    m_currency = currency;
    price = onePrice;
    m_pace = pace;
    LayerGpuManager::instance->LayerTop->addChild(this);
    open("SWF_ShopView", symbol);
}

void Shop_BuyWindow::onOpen()
{
    showCurrency(view, m_currency);
    // Payments with real money are for one, whatever is counted here.
    if (m_currency == "金币" || m_currency == "钻石")
        own(make<HeldButtons>(controls, m_pace, bind<&Shop_BuyWindow::change>(this)));
    else if (controls->MBC)
        for (const auto& [name, button] : *controls->MBC->Dic_Btn)
            button.set("visible", name == confirm);
    change(0);
}

void Shop_BuyWindow::change(int by)
{
    num = std::max(num + by, 1);
    controls->setText("tx_数量", num);
    controls->setText("tx_priceSum", static_cast<double>(num) * price);
}

void Shop_BuyWindow::onButton(const Text& name)
{
    if (name == confirm) // A finger that leaves the button buys nothing: that is how people change their minds.
        leave(num);
}
