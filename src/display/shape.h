// Drawings made of filled paths and lines.

#pragma once

#include "display/display_object.h"
#include "display/painter.h"

class Shape : public DisplayObject {
public:
    void beginFill(unsigned color, double alpha = 1);
    void endFill(); // Fills what was drawn since beginFill; where paths overlap evenly, nothing.
    void lineStyle(double thickness, unsigned color = 0, double alpha = 1); // 0: no line.
    void moveTo(double x, double y);
    void lineTo(double x, double y);
    void curveTo(double controlX, double controlY, double x, double y);
    void cubicCurveTo(double controlX1, double controlY1, double controlX2, double controlY2, double x, double y);
    void drawRect(double x, double y, double width, double height);
    void drawRoundRect(double x, double y, double width, double height, double radius);
    void drawCircle(double x, double y, double radius) { drawEllipse(x - radius, y - radius, 2 * radius, 2 * radius); }
    void drawEllipse(double x, double y, double width, double height);
    void clear();

    void draw(Painter&) override;
    void addBounds(Bounds&, const Matrix&) const override;
    DisplayObject* hitTest(const Point& local) override;

private:
    void corner(const Point&, unsigned color, double alpha);
    void quarter(double x, double y, double radiusX, double radiusY, int quadrant);
    void drawLine(const Point& from, const Point& to);

    std::vector<std::vector<Point>> m_paths; // The outlines of the fill that is being drawn.
    std::vector<Painter::Corner> m_corners; // Triangles, three corners each.
    Point m_pen;
    unsigned m_fillColor = 0;
    double m_fillAlpha = 0;
    bool m_isFilling = false;
    double m_thickness = 0;
    unsigned m_lineColor = 0;
    double m_lineAlpha = 1;
};

// The triangles that fill the paths, by the even-odd rule; three points each. Paths close by themselves.
std::vector<Point> fillPaths(std::span<const std::vector<Point>> paths);

template <>
Class& classOf<Shape>();
