// What the shop of the town and the merchant of the dungeons have in common: goods, the bag, and a control that sells
// from it.

#pragma once

#include "ui/GameWindow.h"

#include <vector>

class ItemShop_GoodsOne;
class PackageModel;
class ThingDetails;

class ShopWindow : public GameWindow {
public:
    ShopWindow();
    ~ShopWindow() override;

protected:
    void onOpen() override;
    virtual void showGoods();
    virtual Value goods() const = 0; // The goods' records by the number of their cell.
    virtual void buy(int id, int count) = 0;

private:
    void onGoods(const Ref<ItemShop_GoodsOne>& cell);
    void sell();

    std::vector<Ref<ItemShop_GoodsOne>> Arr_one;
    Ref<PackageModel> m_bag;
    Ref<ThingDetails> m_details;
};

template <>
Class& classOf<ShopWindow>();
