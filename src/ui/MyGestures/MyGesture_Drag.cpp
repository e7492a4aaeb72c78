#include "ui/MyGestures/MyGesture_Drag.h"

#include "shell/Tool_Function.h"

REFLECT(MyGesture_Drag, MyGesture, stopF, canX, canY, MinX, MaxX, MinY, MaxY, autoMove, recSelf, movedXY);

void MyGesture_Drag::construct(const Ref<DisplayObject>& target, const Value& callback, const Value& value)
{
    begin(target, callback, value);
    recSelf = target->getBounds(target.get());
    trackDisplay();
    hear("down事件", bind<&MyGesture_Drag::onDown>(this));
    hear("滑动", bind<&MyGesture_Drag::onSlide>(this));
}

void MyGesture_Drag::stopF()
{
    m_isPressed = m_isDragging = false;
    tell("被关");
}

void MyGesture_Drag::tell(const char* phase) const
{
    FValue.isAbsent() ? Tool_Function::onRunFunction(m_callback, { phase })
                      : Tool_Function::onRunFunction(m_callback, { FValue, phase });
}

void MyGesture_Drag::onDown()
{
    m_finger = m_tracker->worldXY;
    const auto [x, y] = m_target->globalToLocal(m_finger);
    m_isPressed = !pause && isShownAt(m_finger) && x >= recSelf.x && x <= recSelf.right() && y >= recSelf.y
        && y <= recSelf.bottom();
}

void MyGesture_Drag::onSlide(const Value& report)
{
    if (pause || !m_isPressed)
        return;
    if (report["类型"] != "移动") {
        m_isPressed = m_isDragging = false;
        return tell("停止");
    }
    if (!std::exchange(m_isDragging, true))
        movedXY = {};
    const Point finger{ report["gx"].number(), report["gy"].number() };
    const Ref<Container> parent = m_target->parent(); // The parent may be scaled.
    const Point way = parent ? parent->globalToLocal(finger) - parent->globalToLocal(m_finger) : finger - m_finger;
    m_finger = finger;
    if (autoMove && canX)
        m_target->x(std::clamp(m_target->x() + way.x, MinX, std::max(MinX, MaxX)));
    if (autoMove && canY)
        m_target->y(std::clamp(m_target->y() + way.y, MinY, std::max(MinY, MaxY)));
    movedXY = movedXY + way;
    tell("移动");
}
