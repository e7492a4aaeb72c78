// The areas of a sprite: where it strikes, where it can be struck, and how much room its body takes. The frames of its
// clip bring them; a body stays until a frame brings another one of its kind.
//
// An area is the library's own record: { x, y, w, h } in the clip, `type` for all that do not strike, and `areaType`.

#pragma once

#include "display/quad.h"
#include "object/list.h"

#include <optional>

class QGameSprite;

// An area where it lies now, in the coordinates of the sprite's parent.
struct PlacedArea {
    double x, y, x2, y2;

    double width() const { return x2 - x; }
    double height() const { return y2 - y; }
    bool overlaps(const PlacedArea& other) const; // Those that only touch don't.
    Value toValue() const;
    static PlacedArea fromValue(const Value&); // { x, y, x2, y2 }
};

class SpriteAreas {
public:
    enum AreaType : int { plain, shadowSize, extraBody, border, marker };
    static bool isStrike(const Value& area) { return area["type"].isAbsent(); }
    static int kindOf(const Value& area) { return area["areaType"].integer(); }
    static bool isBorder(const Value& area) { return area["type"] == 1 && kindOf(area) == border; }
    static Ref<List> getUArr(const Value& area); // The words of its `oi`, such as "格挡;冲撞_3".
    static bool checkOI(const Text& word, const Value& area, int hitNum); // With "_3" a word holds for the third hit.

    void areaHandle(const Value& areas); // A frame is shown that has these areas, or null.
    std::optional<PlacedArea> placed(const Value& area) const; // Nothing for who stands in no world.
    Value getFormatAreaObj(const Value& area) const; // The same for scripts.
    double bodyHeight() const; // In the clip; 0 without a border.

    // Whether a box, or with x2 and y2 of 0 a point, in the parent's coordinates touches him.
    // The body that is struck, nearest to the attacker; null without one. He reacts to it.
    Value checkHit(double x, double y, double x2, double y2, const Value& area, const Ref<QGameSprite>& attacker,
        bool isPoint, int hitNum, bool isCheckGSDir = true, bool isNoHitCheck = false);
    bool checkHitOnly(double x, double y, double x2, double y2) const; // Whether one is struck. He does not react.
    // The strike of his own that it meets: sparks fly, and the attacker is thrown back.
    Value checkHitArea(double x, double y, double x2, double y2, const Value& area, const Ref<QGameSprite>& attacker);
    Ref<Object> hel; // The effect of the last hit.

    Ref<List> u_area; // What counts: a strike leaves it when it has hit. Null for who can't be struck.
    Ref<List> u_area2; // All that the present frame and those before have brought.
    Point hitPoint; // The place where he was struck last.
    Value parentBorderObj; // The area that his width comes from.
    double srcHalfX = 0; // Half that width in the clip,
    double halfX = 0; // and in the world.
    Text extendsArea; // The label that goes on with the areas of the one before.
    bool isBackDaijiArea = false; // A label has begun: without a body of its own it gets that of "待机".
    void removeTaggedBodies(); // Such as a guard, which ends with its label.

protected:
    explicit SpriteAreas(QGameSprite& sprite) : m_sprite(sprite) { }
    void flushDebugArea();
    void forgetAreas(); // Another clip brings its own.

private:
    void replace(const std::vector<Value>& own);
    bool takeBorder(const Value& area); // False for the one that he has.
    void takeIdleBodies(const std::vector<Value>& own);

    QGameSprite& m_sprite;
    std::vector<Value> m_idle; // The bodies of "待机".
    mutable std::vector<std::pair<Value, PlacedArea>> m_placed; // Only for the place where he stands.
    mutable Matrix m_place;
    std::vector<Ref<Quad>> m_boxes; // What a developer sees of the areas.
};
