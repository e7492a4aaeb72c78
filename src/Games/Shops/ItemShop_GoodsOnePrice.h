// A price with the mark of its currency.

#pragma once

#include "assets/atlas/SwfSprite.h"

class ItemShop_GoodsOnePrice final : public Object {
public:
    static void show(const Ref<SwfSprite>& sprite, const Text& currency, const Value& price); // Null hides it.
    // Fills "_price1" and "_price2" of a cell: the price alone, or, faded, the former one before it.
    static void showBoth(const SwfSprite& cell, const Text& currency, const Value& price, const Value& former);

    void construct(const Ref<SwfSprite>& sprite);
    void setPrice(const Text& currency, const Value& price) { show(m_sprite, currency, price); }
    void destroyF();

private:
    Ref<SwfSprite> m_sprite;
};

template <>
Class& classOf<ItemShop_GoodsOnePrice>();
