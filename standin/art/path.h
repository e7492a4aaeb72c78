// Outlines made of lines and curves, and the pictures of what they cover.

#pragma once

#include "display/geometry.h"

#include <string>
#include <vector>

struct Path {
    struct Step {
        enum Kind : char { Move, Line, Quadratic, Cubic } kind;
        Point points[3];
    };
    std::vector<Step> steps; // Each contour begins with a move and closes by itself.

    void move(const Point& to) { steps.push_back({ Step::Move, { to } }); }
    void line(const Point& to) { steps.push_back({ Step::Line, { to } }); }
    void quadratic(const Point& over, const Point& to) { steps.push_back({ Step::Quadratic, { over, to } }); }
    void cubic(const Point& a, const Point& b, const Point& to) { steps.push_back({ Step::Cubic, { a, b, to } }); }

    static Path box(const Rectangle&, double radius = 0);
    static Path oval(const Rectangle&);
    static Path star(const Point& center, double outer, double inner, int points);
    static Path read(const std::string& commands); // As SVG writes them: M L H V C Q Z, also relative.
    static Path text(const std::string& text, double size, bool isBold); // From 0 on, on the base line.

    Rectangle bounds() const; // Of the control points.
    Path transformed(const Matrix&) const;
};

// How much of each pixel is covered, from 0 to 1.
struct Mask {
    Mask(int width, int height) : width(width), height(height), values(std::size_t(width) * height) { }

    void blur(double radius);
    float at(int x, int y) const
    {
        return x < 0 || y < 0 || x >= width || y >= height ? 0 : values[std::size_t(y) * width + x];
    }

    int width;
    int height;
    std::vector<float> values;
};

Mask fill(const Path&, int width, int height);
Mask stroke(const Path&, double thickness, bool isClosed, int width, int height);
