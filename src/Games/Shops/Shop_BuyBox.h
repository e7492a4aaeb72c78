// The mall's window for a box, with what is in it.

#pragma once

#include "Games/Shops/Shop_BuyWindow.h"

class Shop_BuyBox final : public Shop_BuyWindow {
public:
    void construct(const Function& fun, const Ref<List>& contents, const Text& currency, int price, bool 多选 = false);

private:
    void onOpen() override;

    Ref<List> m_contents;
};

class shop_boxOne final : public GamePanel {
public:
    void construct(const Ref<SwfSprite>& row, const Value& goods);
};

template <>
Class& classOf<Shop_BuyBox>();
template <>
Class& classOf<shop_boxOne>();
