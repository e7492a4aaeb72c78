// A copy of the target follows the finger above everything else, while the target itself is hidden.

#pragma once

#include "ui/MyGestures/MyGesture.h"

class MyGesture_DragAndCopy final : public MyGesture {
public:
    // The callback gets "开始移动" and at the end "停止", then the value, unless there is none, then the finger's last
    // place on the stage.
    void construct(const Ref<DisplayObject>& target, const Value& callback, const Value& value = nullptr);
    void destroyF() override;
    void stopDrag(); // Ends the drag without telling anybody.

    Ref<DisplayObject> copyTar; // The copy while it is being dragged.
    // A drag begins only in this direction, and across not before that far: a list can still be moved the other way.
    double startDragNeedX = 0;
    double startDragNeedY = 0;
    Point movedXY; // The way since the drag began.

private:
    void onDown();
    void onSlide(const Value& report);
    bool opens(double wayX, double wayY);
    void follow(const Point& place);
    void end();
    void dropCopy();
    void tell(const char* phase, const Value& more = {}) const;

    Rectangle m_area; // The part of the target where a press begins a drag.
    Point m_grab; // The finger's place on the target.
    bool m_hasGrab = false;
    Point m_gathered; // The way while the direction is not yet clear.
    Point m_last;
    bool m_isDragging = false;
};

template <>
Class& classOf<MyGesture_DragAndCopy>();
