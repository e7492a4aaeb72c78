// The target itself follows the finger.

#pragma once

#include "ui/MyGestures/MyGesture.h"

class MyGesture_Drag final : public MyGesture {
public:
    // The callback gets the value, unless there is none, and "移动" with each move, "停止" or, after stopF(), "被关".
    void construct(const Ref<DisplayObject>& target, const Value& callback, const Value& value = nullptr);
    void stopF();

    bool canX = true;
    bool canY = true;
    double MinX = -9999, MaxX = 9999, MinY = -9999, MaxY = 9999; // The bounds of the target's place.
    bool autoMove = true; // False: the target stays, and only the callback hears.
    Rectangle recSelf; // The part of the target where a press begins a drag.
    Point movedXY; // The way since the drag began.

private:
    void onDown();
    void onSlide(const Value& report);
    void tell(const char* phase) const;

    bool m_isDragging = false;
    Point m_finger; // The finger's last place on the stage.
};

template <>
Class& classOf<MyGesture_Drag>();
