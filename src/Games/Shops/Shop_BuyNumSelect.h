// The mall's window for single goods.

#pragma once

#include "Games/Models/GameObjectModel.h"
#include "Games/Shops/Shop_BuyWindow.h"

class Shop_BuyNumSelect final : public Shop_BuyWindow {
public:
    void construct(const Function& fun, const Ref<GameObjectModel>& goods, const Text& currency, int price, bool 多选);

private:
    void onOpen() override;

    Ref<GameObjectModel> m_goods;
};

template <>
Class& classOf<Shop_BuyNumSelect>();
