// Sells the tickets that a recruit still needs.

#pragma once

#include "ui/PriceWindow.h"

class Tavern_BuyWin final : public PriceWindow {
public:
    void construct(const Function& fun, const Text& pool, int count);

    Text type; // "基础" or "高级"
    int num = 0;

private:
    Value price() const override;
    void onPrice(const Value& price) override;
    void confirm() override;
};

template <>
Class& classOf<Tavern_BuyWin>();
