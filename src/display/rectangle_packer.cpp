/*
 * Keeps the free space as the largest rectangles that fit in it, which may overlap. insert() takes
 * the tightest of them, places the new rectangle in its first corner, cuts that area out of every
 * free part it touches and drops the parts that lie within others.
 */
#include "display/rectangle_packer.h"

Rectangle RectanglePacker::insert(double width, double height)
{
    const Rectangle* best = nullptr;
    std::pair<double, double> bestRest;
    for (const Rectangle& room : m_free) {
        const double restX = room.width - width, restY = room.height - height;
        // Pairs compare by the shorter rest first. For 30 by 20, a room of 100 by 50 leaves (30,
        // 70), one of 40 by 90 leaves (10, 70) and wins.
        const std::pair rest{ std::min(restX, restY), std::max(restX, restY) };
        if (rest.first >= 0 && (!best || rest < bestRest)) {
            best = &room;
            bestRest = rest;
        }
    }
    if (!best || width <= 0 || height <= 0)
        return {};
    const Rectangle taken{ best->x, best->y, width, height };

    std::vector<Rectangle> rest;
    for (const Rectangle& room : m_free) {
        if (!room.overlaps(taken)) {
            rest.push_back(room);
            continue;
        }
        // Up to four parts, each over the room's full height or width. Taking 30 by 20 from the
        // corner of 100 by 100 leaves 70 by 100 and 100 by 80.
        for (const Rectangle& part : { Rectangle{ room.x, room.y, taken.x - room.x, room.height },
                 { taken.right(), room.y, room.right() - taken.right(), room.height },
                 { room.x, room.y, room.width, taken.y - room.y },
                 { room.x, taken.bottom(), room.width, room.bottom() - taken.bottom() } })
            if (!part.isEmpty())
                rest.push_back(part);
    }
    m_free.clear();
    for (std::size_t index = 0; index < rest.size(); ++index) {
        const auto holds = [&](std::size_t other) {
            // Of equal parts the first stays; without the index test they would remove each other.
            return other != index && rest[other].contains(rest[index]) && (rest[other] != rest[index] || other < index);
        };
        bool isHeld = false;
        for (std::size_t other = 0; other < rest.size() && !isHeld; ++other)
            isHeld = holds(other);
        if (!isHeld)
            m_free.push_back(rest[index]);
    }
    return taken;
}
