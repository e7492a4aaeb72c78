// A cell of the mall.

#pragma once

#include "ui/GamePanel.h"

class dataShopOne;

class shopOne final : public GamePanel {
public:
    void construct(const Ref<SwfSprite>& sprite, const Ref<dataShopOne>& goods);
    void refresh(); // How many the player may still buy, and whether the first purchase counts double.

    Ref<dataShopOne> Data;

private:
    Ref<DisplayObject> m_double;
};

template <>
Class& classOf<shopOne>();
