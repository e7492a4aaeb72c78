// What both fitters of layouts share.
//
// A layout is made for the whole design stage, of which the device may show only the upper left part. Its children keep
// to the edges that they are near to, or to those that "适配" in the layout's metadata names for them. That record also
// has groups, which move as one, and links: children that follow another one.

#pragma once

#include "display/container.h"

// One direction of the stage, so that each rule stands only once.
class StageAxis {
public:
    enum class Anchor { Start, Middle, End, None };

    static StageAxis horizontal();
    static StageAxis vertical();

    double share() const { return visible / design; }
    double start(const Rectangle& box) const { return box.*m_start; }
    double size(const Rectangle& box) const { return box.*m_size; }
    double end(const Rectangle& box) const { return start(box) + size(box); }
    double middle(const Rectangle& box) const { return start(box) + size(box) / 2; }
    double position(const DisplayObject& object) const { return (object.*m_position)(); }
    void position(DisplayObject& object, double value) const { (object.*m_setPosition)(value); }
    void grow(DisplayObject& object, double factor) const { (object.*m_setScale)((object.*m_scale)() * factor); }

    Anchor anchorFor(const Rectangle& box) const; // Depends on the edges that the box is near to.
    Anchor anchorNamed(const Text& letter) const; // 左 中 右 or 上 中 下
    // The place where a box of the design stage begins on the part that shows, when it has a new size there.
    double place(const Rectangle& box, Anchor, double newSize) const;

    double design; // The design stage's size, in units.
    double visible;

private:
    using Get = double (DisplayObject::*)() const;
    using Set = void (DisplayObject::*)(double);

    StageAxis(double design, const char* visible, double Rectangle::*start, double Rectangle::*size, Get position,
        Set setPosition, Get scale, Set setScale);

    double Rectangle::*m_start;
    double Rectangle::*m_size;
    Get m_position;
    Set m_setPosition;
    Get m_scale;
    Set m_setScale;
};

class LayoutFit {
public:
    struct Group {
        Value entry;
        int count = 0; // The number of names in it.
        std::vector<std::pair<int, Ref<DisplayObject>>> members; // The children, each with the number of its name.
    };
    struct Link {
        Text name;
        Value entry;
        Ref<DisplayObject> child; // Null, like the target, when there is none of that name.
        Ref<DisplayObject> target;
        double x = 0; // How far it stands from the target.
        double y = 0;
    };

    // Measures the links: nothing may have moved before.
    LayoutFit(const Ref<Container>& layout, const Value& record);

    static bool isFat(); // The device is at least as wide as the design stage, for its height.
    double smallerShare() const { return (isFat() ? vertical : horizontal).share(); }
    bool isGrouped(const Text& name) const;
    bool isLinked(const Text& name) const;

    Rectangle boundsOf(const Ref<DisplayObject>& child) const;
    Rectangle boundsOf(const Group&) const;
    // `box` goes to `place`; what is in it shrinks towards its upper left corner.
    void move(const Group&, const Rectangle& box, const Point& place, double scale) const;
    void follow(const Link&, double scale) const; // Puts the child where it belongs at its target.

    const StageAxis horizontal = StageAxis::horizontal();
    const StageAxis vertical = StageAxis::vertical();
    std::vector<Group> groups;
    std::vector<Link> links;

private:
    void follow(const StageAxis&, const Link&, const Text& way, double offset) const;
    double offset(const StageAxis&, const Link&, const Text& way) const;

    Ref<Container> m_layout;
    std::vector<Text> m_grouped;
};

// "强制rec": items of a list take the place of the box's x, y, width and height.
void forceBox(Rectangle& box, const Value& numbers);
