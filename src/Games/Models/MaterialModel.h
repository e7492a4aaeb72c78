// A stack of materials.

#pragma once

#include "object/class.h"

class MaterialModel final : public Object {
public:
    void construct(int id, int baseId, int count); // The id is 0 where nobody owns it yet.
    void destroyF() { retire(); }

    int NetID = 0;
    int baseID = 0;
    Text Name;
    int Num = 0;

    Text getURL() const; // The icon's symbol.
    Text 介绍() const;
    Text toText() const override;
};

template <>
Class& classOf<MaterialModel>();
