// The shop of the merchant whom a party meets in a dungeon.

#pragma once

#include "Games/Shops/ShopWindow.h"

class ViewClass_FubenShop final : public ShopWindow {
public:
    void construct(const Function& fun);

private:
    Value goods() const override;
    void buy(int id, int count) override;
    void onBought(const Value& reply);
};

template <>
Class& classOf<ViewClass_FubenShop>();
