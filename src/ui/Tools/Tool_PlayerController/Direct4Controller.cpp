#include "ui/Tools/Tool_PlayerController/Direct4Controller.h"

#include "shell/Keyboard.h"
#include "shell/Tool_ObjUtils.h"

#include <numbers>

REFLECT(Direct4Controller, Object, setMKM, onUpF, lmin, startDownNeedMove, nowDirect, nowAngle);

static constexpr int arrows[] = { 0, Keyboard::UP, Keyboard::DOWN, Keyboard::LEFT, Keyboard::RIGHT };

void Direct4Controller::construct(const Ref<Container>& pad)
{
    m_pad = pad;
    pad->touchGroup = false;
    m_base = pad->getChildByName("_back");
    m_knob = pad->getChildByName("_down");
    if (m_knob)
        m_start = m_centre = { m_knob->x(), m_knob->y() };
    if (pad->getChildByName("btn_上")) {
        const Ref<List> buttons = list();
        for (const char* name : { "btn_上", "btn_下", "btn_左", "btn_右" })
            buttons->add(pad->getChildByName(name));
        m_buttons = make<BTNControllerGpu>(pad, buttons, nullptr, bind<&Direct4Controller::onButtonDown>(this),
            bind<&Direct4Controller::onButtonUp>(this));
        m_buttons->autoClear = true;
    }
    m_tracker = make<MyMouseEventGpu>(pad);
    m_tracker->setValue("down事件", bind<&Direct4Controller::onDown>(this));
    m_tracker->setValue("up事件", bind<&Direct4Controller::onUpF>(this));
    m_tracker->setValue("滑动", bind<&Direct4Controller::onSlide>(this));
    m_tracker->setValue("停止冒泡");
}

void Direct4Controller::destroyF()
{
    const Ref<Direct4Controller> kept = this;
    m_keyboard = nullptr;
    destroy(m_tracker, m_buttons, m_pad, m_knob, m_base);
    retire();
}

void Direct4Controller::releaseKeys() const
{
    if (m_keyboard)
        for (const int key : { Keyboard::UP, Keyboard::DOWN, Keyboard::LEFT, Keyboard::RIGHT })
            m_keyboard->onForceUp(key);
}

void Direct4Controller::press(int direction, int angle)
{
    nowDirect = direction;
    nowAngle = angle;
    if (m_keyboard && direction != None)
        m_keyboard->onForceDown(arrows[direction]);
}

void Direct4Controller::place(const Point& point) const
{
    for (const Ref<DisplayObject>& part : { m_base, m_knob })
        if (part) {
            part->x(point.x);
            part->y(point.y);
        }
}

void Direct4Controller::onDown(const Point& point)
{
    if (std::exchange(m_isDown, true))
        return;
    if (startDownNeedMove) {
        m_centre = point;
        place(point);
    }
    follow(point);
}

void Direct4Controller::onSlide(const Value& report)
{
    if (!m_isDown)
        return;
    if (report["类型"] == "移动")
        follow(m_tracker->nowLocalXY);
    else
        onUpF();
}

void Direct4Controller::onUpF(const Value&)
{
    m_isDown = false;
    release();
}

void Direct4Controller::release()
{
    if (!m_buttons) {
        releaseKeys();
        press(None, -1);
        m_centre = m_start;
    }
    place(m_start);
}

void Direct4Controller::follow(const Point& point)
{
    if (m_knob) {
        m_knob->x(point.x);
        m_knob->y(point.y);
    }
    if (m_buttons) // The buttons tell the direction.
        return;
    releaseKeys();
    const Point way = point - m_centre;
    if (way == Point() || static_cast<int>(way.length()) < lmin)
        return press(None, -1);
    // Angles from each axis on, clockwise to the right of the centre and back to its left, in whole degrees.
    const auto between = [](double across, double along) {
        return static_cast<int>(std::atan2(across, along) * 180 / std::numbers::pi);
    };
    const int angle = way.x >= 0 ? (way.y < 0 ? between(way.x, -way.y) : 90 + between(way.y, way.x))
                                 : (way.y < 0 ? 360 - between(-way.x, -way.y) : 270 - between(way.y, -way.x));
    press(angle <= 45 || angle >= 315 ? Up : angle <= 135 ? Right : angle < 225 ? Down : Left, angle % 360);
}

void Direct4Controller::onButtonDown(int index)
{
    if (index < 0 || std::exchange(m_isButtonDown, true))
        return;
    releaseKeys();
    constexpr int angles[] = { 0, 180, 270, 90 };
    press(Up + index, angles[index]);
}

void Direct4Controller::onButtonUp()
{
    m_isButtonDown = false;
    releaseKeys();
    press(None, -1);
}
