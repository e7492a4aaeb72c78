// The mall's window for a card, which its layout describes. Any button buys it.

#pragma once

#include "ui/GameWindow.h"

class Shop_BuyWeekCard final : public GameWindow {
public:
    void construct(const Function& fun, const Ref<List>& contents, const Text& currency, int price);

private:
    void onOpen() override;
    void onButton(const Text&) override { leave(1); }
};

template <>
Class& classOf<Shop_BuyWeekCard>();
