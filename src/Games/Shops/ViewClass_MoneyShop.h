// The mall, which sells diamonds, cards, boxes and single goods.

#pragma once

#include "Games/Shops/shopOne.h"
#include "ui/GameWindow.h"

class ViewClass_MoneyShop final : public GameWindow {
public:
    static Ref<ViewClass_MoneyShop> instance; // The open one.

    // Whoever does not ask it to puts it on a layer. `fun` is told at the end, whoever ends it.
    void construct(const Function& fun, bool addsItself = false);
    void dispose() override;

private:
    void onOpen() override;
    void onGoods(int index);
    void buy(const Ref<shopOne>& cell, int count);
    void payFor(const dataShopOne& goods);

    std::vector<Ref<shopOne>> Arr_one;
};

template <>
Class& classOf<ViewClass_MoneyShop>();
