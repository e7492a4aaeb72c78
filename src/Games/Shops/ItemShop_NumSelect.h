// Asks how many the player buys in a shop. The callback gets the count, 0 for none.

#pragma once

#include "ui/GameWindow.h"

class ItemShop_NumSelect final : public GameWindow {
public:
    void construct(const Ref<SwfSprite>& sprite, const Value& goods, int max, int price, const Text& currency,
        const Function& fun);

private:
    void onButton(const Text& name) override;
    void change(int by);

    int maxNum = 1;
    int priceOne = 0;
    int nowNum = 1;
};

template <>
Class& classOf<ItemShop_NumSelect>();
