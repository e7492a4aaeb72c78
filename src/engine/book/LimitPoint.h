// Keeps a pulled corner where a sheet that is held at the binding can bring it.

#pragma once

#include "display/geometry.h"

class LimitPoint final : public Object {
public:
    void setSize(double width, double height, const Point& first = {});
    void changeTo(const Text& edge); // "top" or "bottom": the edge of the corner that is pulled.
    void update(double x, double y);
    void close();
    Point point() const { return m_point; }

    bool isTop = false;
    double width = 0;
    double height = 0;

private:
    Point m_point;
};

template <>
Class& classOf<LimitPoint>();
