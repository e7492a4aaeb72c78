// A stack of consumables or gems.

#pragma once

#include "object/class.h"

class ItemModel final : public Object {
public:
    void construct(int id, int baseId, int count); // The id is 0 where nobody owns it yet.
    void destroyF() { retire(); }

    int NetID = 0;
    int baseID = 0;
    Text Name; // The item table gives the name and, but for Num, what follows.
    int Num = 0;
    Text Type; // "药剂", "城镇药剂", "食物", "宝石"...
    Value dicValues = nullptr; // What it does.
    Text strMessage;
    int nextid = 0; // The gem of the next grade.
    int lv = 0;
    int priceSold = 0; // The price for which one is sold.

    Text getURL() const; // The icon's symbol.
    Text 介绍() const; // The text that the table has now.
    Text toText() const override;

private:
    Text m_icon;
};

template <>
Class& classOf<ItemModel>();
