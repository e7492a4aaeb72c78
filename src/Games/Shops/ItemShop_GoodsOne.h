// A cell of a shop: what is offered, how many are left, and for how much. `Fun` gets the cell when the player wants to
// buy.

#pragma once

#include "ui/GamePanel.h"

class IconModel;

class ItemShop_GoodsOne final : public GamePanel {
public:
    void construct(const Ref<SwfSprite>& sprite, const Function& fun);
    void setInfo(const Value& info); // `info`: the server's record; null hides the cell.

    Ref<Object> Obj; // A weapon, a piece of armour, an item, a material or a GameObjectModel.
    int ID = 0; // The cell's number, from 1 on.
    int Price = 0;
    Text PriceType;
    int Num = 0;

private:
    void onButton(const Text&) override;

    Ref<IconModel> m_icon;
};

template <>
Class& classOf<ItemShop_GoodsOne>();
