// What lies in what: upright rectangles and points, in one space, with y downwards.
//
// An object of the class holds the boxes of many things and finds those that hit, without comparing each with all:
//
//     const auto boxes = make<QHitCheck>(0, 0, 2600, 640);
//     boxes->addCheck(x, y, w, h, fighter, "enemies");
//     for (const Value& hit : boxes->checkHit(bx, by, bw, bh)->items)
//         strike(hit["o"]);

#pragma once

#include "display/container.h"
#include "engine/base/TreeNode.h"

#include <unordered_map>

class QHitCheck final : public Object {
public:
    // Points on an edge lie inside.
    static bool checkHitPoint(double x, double y, double w, double h, const Point& point);
    static bool checkHitPoint2(double x, double y, double x2, double y2, double cx, double cy);

    // Two rectangles by their corners, or by corner and size. Those that only touch do not hit.
    static bool checkIsHit(double x1, double y1, double x12, double y12, double x2, double y2, double x22, double y22);
    static bool checkIsHit2(double x1, double y1, double w1, double h1, double x2, double y2, double w2, double h2);
    static bool checkIsHitX(double x1, double x12, double x2, double x22);
    static Point crossPoint( // The middle of what two rectangles share.
        double x1, double y1, double x12, double y12, double x2, double y2, double x22, double y22);
    // How far the first span has to move to leave the second, which it hits. Half widths are computed if not given.
    static double crossX(
        double x1, double x12, double x2, double x22, const Value& x2w = nullptr, const Value& x1w = nullptr);

    // An area: { x, y, w, h }. One with a drawing `igd`, scaled by `i_s`, is hit only where that is filled.
    static bool checkHitPointObject(const Value& area, const Point& point);
    static bool checkHitDisplayObj(const Value& area, double x, double y); // { x, y, x2, y2 }

    // Coordinates are global here. An object off the stage is nowhere.
    static bool checkHitDisplay(const Ref<DisplayObject>&, double x, double y);
    static Value getDisplayAreaObject(const Ref<DisplayObject>&); // { x, y, x2, y2 }
    static bool checkHitDisplayLocal(const Ref<DisplayObject>&, double x, double y); // Parent's space, as if upright.

    // --- Many boxes

    // What lies outside the rectangle is found as well, but not as quickly. `debugSp` shows each box that is entered.
    void construct(double x = 0, double y = 0, double w = 0, double h = 0, const Ref<Container>& debugSp = nullptr);
    ~QHitCheck() override;
    void resize(double x, double y, double w, double h); // All boxes have to be entered again.

    // Enters the object's box, or moves it. Who has just called clear() says `isClearOnly`, which is quicker. Null, and
    // nothing changes, for a box without width or height. The object is held until removeCheck().
    Ref<QHitNode> addCheck(
        double x, double y, double w, double h, const Value& o, const Text& group = nullptr, bool isClearOnly = false);
    void removeCheck(const Value& o);
    void clear(); // Takes all boxes out; the objects are still known.

    // The boxes that hit this one: of all groups but `passGroup`, or of that one alone if the type is not 0. The list
    // is used again by the next question.
    Ref<List> checkHit(double x, double y, double w, double h, const Text& passGroup = nullptr, int checkType = 0);
    Ref<List> checkAllkHit(); // All that hit another one.

    void addHitNode(const Ref<QHitNode>&); // Whoever searches adds here what it finds.
    void addHit(const Ref<QHitNode>&, const Ref<QHitNode>&);

    Ref<TreeNode> rootTN;
    Ref<List> hitV = list();
    Ref<Container> debugSp;

private:
    void begin();

    std::unordered_map<Object*, Ref<QHitNode>> m_nodes;
    int m_query = 0;
};

template <>
Class& classOf<QHitCheck>();
