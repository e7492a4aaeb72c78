// A stack of consumables or gems.

#pragma once

#include "object/class.h"

class ItemModel final : public Object {
public:
    void construct(int id, int baseId, int count); // The id is 0 where nobody owns it yet.
    void destroyF() { retire(); }

    int NetID = 0;
    int baseID = 0;
    Text Name; // This and what follows stands in the item table.
    int Num = 0;
    Text Type; // "药剂", "城镇药剂", "食物", "宝石"...
    Value dicValues = nullptr; // What it does.
    Text strMessage;
    int nextid = 0; // The gem of the next grade.
    int lv = 0;
    int priceSold = 0; // Of one.

    Text getURL() const; // Of the icon.
    Text 介绍() const; // As the table has it now.
    Text toText() const override;

private:
    Text m_icon;
};

template <>
Class& classOf<ItemModel>();
