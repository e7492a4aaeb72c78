// A corner of an open book, by which a sheet is turned: "TL", "TR", "BL" or "BR" for top or bottom, left or right.
//
// The binding is x = 0 and y = 0 to the page's height; the left page lies at negative x.

#pragma once

#include "display/geometry.h"

struct PageCorner {
    bool isTop = false;
    bool isLeft = false;

    bool operator==(const PageCorner&) const = default;
    Point place(double width, double height) const { return { isLeft ? -width : width, isTop ? 0 : height }; }

    Value toValue() const { return Text(isTop ? "T" : "B") + (isLeft ? "L" : "R"); }
    static PageCorner fromValue(const Value& name)
    {
        return { name.view().starts_with('T'), name.view().ends_with('L') };
    }
};
