// An area that can be hit: whole units, in the coordinates of the parent of what it was made from.

#pragma once

#include "display/display_object.h"

class BTN_Virtual final : public Object {
public:
    enum Kind : unsigned { Square, Triangle, Composite, Circle };

    // Square: [object] or [left, right, top, bottom]. Triangle: [x1, y1, x2, y2, x3, y3]. Circle: [x, y, radius].
    // Composite: [n, n squares, m, m triangles], each a list of its own. The area of an atlas sprite that carries one
    // in its metadata is taken out of there.
    void construct(unsigned kind, const Ref<List>& shape);
    void destroyF() { tar = nullptr; }

    bool checkIn(int x, int y) const;
    bool hitTest(const Ref<BTN_Virtual>& other, int dx, int dy) const; // `dx`, `dy`: the other one's way.

    unsigned lookLike = Square;
    Ref<DisplayObject> tar;
    int startX = 0, endX = 0, startY = 0, endY = 0;
    Point pointArr1, pointArr2, pointArr3;
    Ref<List> Arr_square;
    int _圆心x = 0, _圆心y = 0, _半径 = 0;

private:
    bool takeFromMetadata(const Value& object);
    void takeSquare(const Ref<List>& shape);
    bool isInTriangle(double x, double y) const;

    double m_area = 0; // The triangle's area.
    Ref<List> m_triangles;
};

template <>
Class& classOf<BTN_Virtual>();
