/*
 * Turns path commands into coloured triangles, then draws, measures and hit-tests those. A line
 * becomes triangles as the pen moves, while a filling gathers outlines and is cut up when it ends.
 * Curves, rectangles and ellipses all come down to lineTo, so each feeds the outline and the line
 * alike. Corners are painted in the order they were added, and their number must stay a multiple
 * of three, since readers take them in threes.
 */
#include "display/shape.h"

#include <numbers>

REFLECT(Shape, DisplayObject, beginFill, endFill, lineStyle, moveTo, lineTo, curveTo, cubicCurveTo, drawRect,
    drawRoundRect, drawCircle, drawEllipse, clear);

// Cuts the plane into bands at each corner and crossing. Within a band no edges meet, so that every second gap
// between neighbouring edges is a filled trapezium.
std::vector<Point> fillPaths(std::span<const std::vector<Point>> paths)
{
    struct Edge {
        Point top, bottom;
        // Level edges are never stored, so the divisor is above zero.
        double xAt(double y) const { return top.x + (bottom.x - top.x) * (y - top.y) / (bottom.y - top.y); }
    };
    std::vector<Edge> edges;
    std::vector<double> cuts;
    for (const std::vector<Point>& path : paths)
        for (std::size_t index = 0; index < path.size(); ++index) {
            // The remainder joins the last point to the first, which closes the path. A path of
            // one point yields an edge without height, which is dropped below.
            const Point &from = path[index], &to = path[(index + 1) % path.size()];
            cuts.push_back(from.y);
            if (from.y != to.y)
                edges.push_back(from.y < to.y ? Edge{ from, to } : Edge{ to, from });
        }
    // Sorted by their tops, the inner loop can stop at the first edge that begins at or below the
    // bottom of the outer one.
    std::ranges::sort(edges, {}, [](const Edge& edge) { return edge.top.y; });
    for (std::size_t first = 0; first < edges.size(); ++first)
        for (std::size_t second = first + 1; second < edges.size() && edges[second].top.y < edges[first].bottom.y;
             ++second) {
            const double top = edges[second].top.y, bottom = std::min(edges[first].bottom.y, edges[second].bottom.y);
            const double before = edges[first].xAt(top) - edges[second].xAt(top);
            const double after = edges[first].xAt(bottom) - edges[second].xAt(bottom);
            // Opposite signs mean that the edges changed sides. With gaps of 4 above and -12 below
            // over a height of 8, they cross at 4 / 16 of it, 2 below the top. Edges that merely
            // touch at an end give 0 and need no cut, as their ends are cuts already.
            if (before * after < 0)
                cuts.push_back(top + (bottom - top) * before / (before - after));
        }
    std::ranges::sort(cuts);
    cuts.erase(std::unique(cuts.begin(), cuts.end()), cuts.end());

    std::vector<Point> triangles;
    std::vector<const Edge*> crossing;
    for (std::size_t band = 0; band + 1 < cuts.size(); ++band) {
        // Edges may meet at the top or bottom of a band, so their order is taken from its middle,
        // where they are apart.
        const double top = cuts[band], bottom = cuts[band + 1], middle = (top + bottom) / 2;
        crossing.clear();
        for (const Edge& edge : edges)
            if (edge.top.y < middle && edge.bottom.y > middle)
                crossing.push_back(&edge);
        std::ranges::sort(crossing, {}, [middle](const Edge* edge) { return edge->xAt(middle); });
        // Steps of two leave out every other gap: edges at 0, 10, 20 and 30 fill 0 to 10 and 20 to
        // 30, which keeps a hole open.
        for (std::size_t index = 0; index + 1 < crossing.size(); index += 2) {
            const Point a{ crossing[index]->xAt(top), top }, b{ crossing[index + 1]->xAt(top), top };
            const Point c{ crossing[index + 1]->xAt(bottom), bottom }, d{ crossing[index]->xAt(bottom), bottom };
            triangles.insert(triangles.end(), { a, b, c, a, c, d });
        }
    }
    return triangles;
}

void Shape::beginFill(unsigned color, double alpha)
{
    // A filling still open is finished first, in its own colour, before that is overwritten.
    endFill();
    m_isFilling = true;
    m_fillColor = color;
    m_fillAlpha = alpha;
    // The first outline starts at the pen, so lineTo has a path to append to even without a
    // moveTo.
    m_paths.push_back({ m_pen });
}

void Shape::endFill()
{
    if (!std::exchange(m_isFilling, false))
        return;
    // The filling lies over lines that were drawn before it, for drawings here fill first.
    for (const Point& point : fillPaths(m_paths))
        corner(point, m_fillColor, m_fillAlpha);
    m_paths.clear();
    requireRedraw();
}

void Shape::lineStyle(double thickness, unsigned color, double alpha)
{
    m_thickness = thickness;
    m_lineColor = color;
    m_lineAlpha = alpha;
}

void Shape::moveTo(double x, double y)
{
    m_pen = { x, y };
    // Within a filling each move starts another outline. The former one is closed for the filling,
    // but its closing edge gets no line.
    if (m_isFilling)
        m_paths.push_back({ m_pen });
}

void Shape::lineTo(double x, double y)
{
    const Point to{ x, y };
    if (m_isFilling)
        m_paths.back().push_back(to);
    if (m_thickness > 0)
        drawLine(m_pen, to);
    m_pen = to;
}

void Shape::cubicCurveTo(double x1, double y1, double x2, double y2, double x, double y)
{
    // Copied, because every lineTo below moves the pen.
    const Point from = m_pen;
    const double way
        = (Point{ x1, y1 } - from).length() + Point{ x2 - x1, y2 - y1 }.length() + Point{ x - x2, y - y2 }.length();
    // The way over the control points is at least as long as the curve. A way of 100 gives 15
    // steps; from 1024 on it stays at 48.
    const int steps = std::clamp(static_cast<int>(std::sqrt(way) * 1.5), 4, 48);
    for (int step = 1; step <= steps; ++step) {
        const double t = static_cast<double>(step) / steps, s = 1 - t;
        const double a = s * s * s, b = 3 * s * s * t, c = 3 * s * t * t, d = t * t * t;
        lineTo(a * from.x + b * x1 + c * x2 + d * x, a * from.y + b * y1 + c * y2 + d * y);
    }
}

void Shape::curveTo(double controlX, double controlY, double x, double y)
{
    const Point control{ controlX, controlY };
    // The same curve as a cubic one: each control lies two thirds of the way from its end to the
    // single control. From 0 by 30 to 60 they are 20 and 40.
    cubicCurveTo((m_pen.x + 2 * control.x) / 3, (m_pen.y + 2 * control.y) / 3, (x + 2 * control.x) / 3,
        (y + 2 * control.y) / 3, x, y);
}

void Shape::drawRect(double x, double y, double width, double height) { drawRoundRect(x, y, width, height, 0); }

void Shape::drawRoundRect(double x, double y, double width, double height, double radius)
{
    // No more than half the shorter side, or the arcs would overlap: 100 by 20 with a radius of 50
    // gets 10. At 0 the arcs vanish and the straight lines alone make the corners.
    radius = std::clamp(radius, 0.0, std::min(std::abs(width), std::abs(height)) / 2);
    const double right = x + width, bottom = y + height;
    moveTo(x + radius, y);
    lineTo(right - radius, y);
    quarter(right - radius, y + radius, radius, radius, 3);
    lineTo(right, bottom - radius);
    quarter(right - radius, bottom - radius, radius, radius, 0);
    lineTo(x + radius, bottom);
    quarter(x + radius, bottom - radius, radius, radius, 1);
    lineTo(x, y + radius);
    quarter(x + radius, y + radius, radius, radius, 2);
}

void Shape::drawEllipse(double x, double y, double width, double height)
{
    moveTo(x + width, y + height / 2);
    for (int quadrant = 0; quadrant < 4; ++quadrant)
        quarter(x + width / 2, y + height / 2, width / 2, height / 2, quadrant);
}

// An arc from one axis to the next, clockwise from the right one.
void Shape::quarter(double x, double y, double radiusX, double radiusY, int quadrant)
{
    if (radiusX == 0 || radiusY == 0)
        return;
    // A radius of 100 gives 20 steps for the quarter. The step for 0 is left out below, as the pen
    // must already stand where the arc begins.
    const int steps
        = std::clamp(static_cast<int>(std::sqrt(std::max(std::abs(radiusX), std::abs(radiusY))) * 2), 4, 32);
    for (int step = 1; step <= steps; ++step) {
        const double angle = (quadrant + static_cast<double>(step) / steps) * std::numbers::pi / 2;
        lineTo(x + radiusX * std::cos(angle), y + radiusY * std::sin(angle));
    }
}

void Shape::drawLine(const Point& from, const Point& to)
{
    const Point way = to - from;
    const double length = way.length();
    if (length == 0)
        return;
    // Half the thickness sideways, and as much ahead, so that corners close.
    const Point ahead{ way.x / length * m_thickness / 2, way.y / length * m_thickness / 2 }, side{ -ahead.y, ahead.x };
    // From (0, 0) to (10, 0) with a thickness of 4, the rectangle reaches from (-2, -2) to (12,
    // 2).
    const Point a = from - ahead - side, b = to + ahead - side, c = to + ahead + side, d = from - ahead + side;
    for (const Point& point : { a, b, c, a, c, d })
        corner(point, m_lineColor, m_lineAlpha);
    requireRedraw();
}

void Shape::corner(const Point& point, unsigned color, double alpha)
{
    m_corners.push_back({ point, {}, color, alpha });
}

// An open filling is dropped unpainted. With the thickness at 0, no lines appear until the next
// lineStyle.
void Shape::clear()
{
    m_corners.clear();
    m_paths.clear();
    m_pen = {};
    m_isFilling = false;
    m_thickness = 0;
    requireRedraw();
}

void Shape::draw(Painter& painter)
{
    constexpr std::size_t most = 65535 / 3 * 3; // The most 16-bit places that make whole triangles.
    static const std::vector<std::uint16_t> places = [] {
        std::vector<std::uint16_t> places(most);
        for (std::size_t index = 0; index < most; ++index)
            places[index] = static_cast<std::uint16_t>(index);
        return places;
    }();
    // The places count from 0 in every mesh, so one shared list serves each portion: 100000
    // corners go out as 65535 and 34465.
    for (std::size_t first = 0; first < m_corners.size(); first += most) {
        const std::size_t count = std::min(most, m_corners.size() - first);
        painter.mesh(std::span(m_corners).subspan(first, count), std::span(places).first(count), {});
    }
}

void Shape::addBounds(Bounds& bounds, const Matrix& matrix) const
{
    for (const Painter::Corner& corner : m_corners)
        bounds.add(matrix * corner.place);
}

DisplayObject* Shape::hitTest(const Point& local)
{
    if (!visible() || !touchable() || isMask() || !isUnderMask(local))
        return nullptr;
    const auto side
        = [&](const Point& a, const Point& b) { return (b.x - a.x) * (local.y - a.y) - (b.y - a.y) * (local.x - a.x); };
    for (std::size_t index = 0; index < m_corners.size(); index += 3) {
        const Point &a = m_corners[index].place, &b = m_corners[index + 1].place, &c = m_corners[index + 2].place;
        const double first = side(a, b), second = side(b, c), third = side(c, a);
        // Triangles may wind either way, so all signs must agree, whichever they are. Zero fits
        // both, which makes a point on an edge a hit.
        if ((first >= 0 && second >= 0 && third >= 0) || (first <= 0 && second <= 0 && third <= 0))
            return this;
    }
    return nullptr;
}
