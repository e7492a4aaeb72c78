// Touches on the display.

#pragma once

#include "display/display_object.h"

class TouchPoint final : public Object {
public:
    static constexpr const char* BEGAN = "began";
    static constexpr const char* MOVED = "moved";
    static constexpr const char* STATIONARY = "stationary";
    static constexpr const char* ENDED = "ended";
    static constexpr const char* HOVER = "hover";

    Point location(const DisplayObject* space) const; // Null: the root's coordinates.
    Point movement(const DisplayObject* space) const; // The way since the last frame.
    bool isWithin(const DisplayObject*) const; // Whether the press was on the object or on what it holds.

    int id = 0;
    Text phase;
    bool isTaken = false; // The touch became a scroll, or its end went to somebody else: it ends, but clicks nothing.
    double globalX = 0;
    double globalY = 0;
    double previousGlobalX = 0;
    double previousGlobalY = 0;
    Ref<DisplayObject> target; // The object that was pressed, until the end, wherever the finger goes.
    // The objects from the target to the root at the press: a button changes its picture while it is pressed.
    std::vector<Ref<DisplayObject>> way;
};

class TouchEvent final : public Event {
public:
    static constexpr const char* TOUCH = "touch";

    // All touches of the display, or those on one object and in one phase.
    Ref<List> getTouches(const Ref<DisplayObject>& target = nullptr, const Text& phase = nullptr) const;
    Ref<TouchPoint> getTouch(const Ref<DisplayObject>& target, const Text& phase = nullptr) const;

    Ref<List> touches = list();
    bool showsHand = false; // Set by whoever is clickable under a mouse without a pressed button.
};

// Mouse events of the classic list: "mouseDown", "mouseMove", "mouseUp", "click", "rollOut" and "mouseWheel".
class MouseEvent final : public Event {
public:
    static constexpr const char* MOUSE_DOWN = "mouseDown";
    static constexpr const char* MOUSE_MOVE = "mouseMove";
    static constexpr const char* MOUSE_UP = "mouseUp";
    static constexpr const char* CLICK = "click";
    static constexpr const char* ROLL_OUT = "rollOut";
    static constexpr const char* MOUSE_WHEEL = "mouseWheel";

    double localX() const;
    double localY() const;

    double stageX = 0;
    double stageY = 0;
    double delta = 0; // The wheel's turn, positive for scrolling up.
};

class KeyEvent final : public Event {
public:
    static constexpr const char* KEY_DOWN = "keyDown";
    static constexpr const char* KEY_UP = "keyUp";

    int keyCode = 0;
};

template <>
Class& classOf<MouseEvent>();
template <>
Class& classOf<KeyEvent>();
template <>
Class& classOf<TouchPoint>();
template <>
Class& classOf<TouchEvent>();
