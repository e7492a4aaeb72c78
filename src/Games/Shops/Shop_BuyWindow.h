// What the mall's windows for a purchase have in common. They tell how many the player buys, 0 for none.

#pragma once

#include "Games/Shops/HeldButtons.h"
#include "ui/GameWindow.h"

class Shop_BuyWindow : public GameWindow {
protected:
    void begin(const Function& fun, const Text& symbol, const Text& currency, int price, HeldButtons::Pace pace);
    void onOpen() override;
    void onButton(const Text& name) override;

private:
    void change(int by);

    Text m_currency;
    HeldButtons::Pace m_pace = HeldButtons::Steady;
    int price = 0; // The price of one.
    int num = 1;
};

template <>
Class& classOf<Shop_BuyWindow>();
