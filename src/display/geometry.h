// Points, rectangles and matrices. Scripts see them as records.

#pragma once

#include "object/class.h"

#include <cmath>
#include <limits>

struct Point {
    double x = 0;
    double y = 0;

    bool operator==(const Point&) const = default;
    Point operator+(const Point& other) const { return { x + other.x, y + other.y }; }
    Point operator-(const Point& other) const { return { x - other.x, y - other.y }; }
    double length() const { return std::hypot(x, y); }

    Value toValue() const { return record({ { "x", x }, { "y", y } }); }
    static Point fromValue(const Value& value) { return { value["x"].number(), value["y"].number() }; }
};

struct Rectangle {
    double x = 0;
    double y = 0;
    double width = 0;
    double height = 0;

    bool operator==(const Rectangle&) const = default;
    double right() const { return x + width; }
    double bottom() const { return y + height; }
    // Written this way, a size that is not a number counts as empty, like a negative one.
    bool isEmpty() const { return !(width > 0 && height > 0); }
    bool contains(const Point& point) const // The left and upper edge belong to it.
    {
        return point.x >= x && point.y >= y && point.x < right() && point.y < bottom();
    }
    // Shared edges are allowed here, unlike for points, so a box contains itself.
    bool contains(const Rectangle& other) const
    {
        return other.x >= x && other.y >= y && other.right() <= right() && other.bottom() <= bottom();
    }
    // Boxes that only touch do not overlap: for 0 to 10 and 10 to 20, 10 < 10 fails.
    bool overlaps(const Rectangle& other) const
    {
        return other.x < right() && other.right() > x && other.y < bottom() && other.bottom() > y;
    }
    // Without a common area the width or height is 0, not negative, but the corner still lies at
    // the larger x and y. Ask isEmpty() rather than compare with Rectangle().
    Rectangle intersection(const Rectangle& other) const
    {
        const double left = std::max(x, other.x), top = std::max(y, other.y);
        return { left, top, std::max(0.0, std::min(right(), other.right()) - left),
            std::max(0.0, std::min(bottom(), other.bottom()) - top) };
    }

    Value toValue() const { return record({ { "x", x }, { "y", y }, { "width", width }, { "height", height } }); }
    static Rectangle fromValue(const Value& value)
    {
        return { value["x"].number(), value["y"].number(), value["width"].number(), value["height"].number() };
    }
};

// Grows around points and boxes; a box without any stays nothing.
class Bounds {
public:
    void add(const Point& point)
    {
        m_left = std::min(m_left, point.x);
        m_top = std::min(m_top, point.y);
        m_right = std::max(m_right, point.x);
        m_bottom = std::max(m_bottom, point.y);
    }
    // Two opposite corners are enough for an upright box. An empty box still counts: a default
    // Rectangle pulls the bounds to the origin.
    void add(const Rectangle& box)
    {
        add(Point{ box.x, box.y });
        add(Point{ box.right(), box.bottom() });
    }
    // The edges start out reversed, so this is true until something is added. A single point makes
    // them equal, which gives a box of size 0 there.
    bool isNothing() const { return m_left > m_right; }
    Rectangle rectangle() const
    {
        return isNothing() ? Rectangle() : Rectangle{ m_left, m_top, m_right - m_left, m_bottom - m_top };
    }

private:
    static constexpr double far = std::numeric_limits<double>::infinity();
    double m_left = far, m_top = far, m_right = -far, m_bottom = -far;
};

// x' = a·x + c·y + tx, y' = b·x + d·y + ty
struct Matrix {
    double a = 1;
    double b = 0;
    double c = 0;
    double d = 1;
    double tx = 0;
    double ty = 0;

    bool operator==(const Matrix&) const = default;
    Point operator*(const Point& point) const
    {
        return { a * point.x + c * point.y + tx, b * point.x + d * point.y + ty };
    }
    // The order matters: a move by 10 times a scale of 2 takes x = 1 to 12, the scale times the
    // move takes it to 22.
    Matrix operator*(const Matrix& inner) const // First `inner`, then this one.
    {
        return { a * inner.a + c * inner.b, b * inner.a + d * inner.b, a * inner.c + c * inner.d,
            b * inner.c + d * inner.d, a * inner.tx + c * inner.ty + tx, b * inner.tx + d * inner.ty + ty };
    }
    // A turn can make any corner the outermost, so all four are needed. A square of 10 turned by
    // 45 degrees gives a box some 14.1 wide.
    Rectangle operator*(const Rectangle& box) const // The upright box around the result.
    {
        Bounds bounds;
        for (const Point& corner :
            { Point{ box.x, box.y }, { box.right(), box.y }, { box.x, box.bottom() }, { box.right(), box.bottom() } })
            bounds.add(*this * corner);
        return bounds.rectangle();
    }
    double determinant() const { return a * d - b * c; }
    Matrix inverse() const // All zero for a matrix that flattens.
    {
        const double size = determinant();
        // A scale of 0 on one axis cannot be undone, and dividing by it would spread infinities.
        // The zero matrix takes each finite point to the origin instead.
        if (size == 0 || !std::isfinite(size))
            return { 0, 0, 0, 0, 0, 0 };
        return { d / size, -b / size, -c / size, a / size, (c * ty - d * tx) / size, (b * tx - a * ty) / size };
    }
    // Mirroring counts as upright. A quarter turn does not, although it too keeps boxes upright.
    bool isUpright() const { return b == 0 && c == 0; } // Upright boxes stay upright.

    Value toValue() const
    {
        return record({ { "a", a }, { "b", b }, { "c", c }, { "d", d }, { "tx", tx }, { "ty", ty } });
    }
    static Matrix fromValue(const Value& value)
    {
        return { value["a"].number(), value["b"].number(), value["c"].number(), value["d"].number(),
            value["tx"].number(), value["ty"].number() };
    }
};
