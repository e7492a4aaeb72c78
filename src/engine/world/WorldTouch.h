// The part of a world that hands touches to those who asked for them: displays, sprites, and places of the scene in
// which the player's sprite stands.

#pragma once

#include "display/touch_event.h"

class QWorld;
class WorldSprite;

class WorldTouch {
public:
    static constexpr const char* EVENT_IN = "eventIn"; // A place was touched: its name.

    // The callback gets the display and then the arguments. It gives true when it has used the touch, which then
    // reaches nobody else.
    void addTouchDisplay(const Ref<DisplayObject>&, const Function& callback, const Ref<List>& arguments = nullptr);
    Value getTouchDisplay(const Ref<DisplayObject>&) const; // { d, retFun, argas }, or null
    void removeTouchDisplay(const Ref<DisplayObject>&);
    void addTouchGameSprite(const Ref<WorldSprite>&, const Function& callback, const Value& value = nullptr);
    void removeTouchGameSprite(const Ref<WorldSprite>&);

    bool touchHandle(const Ref<TouchEvent>&); // True when somebody has used a touch that begins.
    // The first point is in the coordinates of the near sprites. With type 1 only the scene's places are asked.
    bool setTouchPoint(const Point& point, const Value& globalPoint = nullptr, int checkType = 0);

protected:
    explicit WorldTouch(QWorld& world) : m_world(world) { }

    void disposeTouch();

private:
    static bool offer(const Value& registration, const Point& globalPoint);

    QWorld& m_world;
    Function m_onLeave; // Who leaves the stage takes no more touches.
    std::vector<Value> m_asked; // { d, retFun, argas } or { gs, retFun, cs }
};
