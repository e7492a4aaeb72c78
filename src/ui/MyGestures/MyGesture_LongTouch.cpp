#include "ui/MyGestures/MyGesture_LongTouch.h"

#include "shell/Config.h"
#include "shell/Tool_Function.h"
#include "shell/Tool_ObjUtils.h"

REFLECT(MyGesture_LongTouch, MyGesture);

void MyGesture_LongTouch::construct(const Ref<DisplayObject>& target, const Value& callback, const Value& value,
    double seconds, const Value& down, const Value& up)
{
    begin(target, callback, value);
    m_seconds = seconds;
    m_down = down;
    m_up = up;
    m_frames = make<MainManagerOne>();
    m_tracker = make<MyMouseEventGpu>(target);
    hear("down事件", bind<&MyGesture_LongTouch::onDown>(this));
    hear("up事件", bind<&MyGesture_LongTouch::onUp>(this));
    hear("滑动", bind<&MyGesture_LongTouch::end>(this)); // A finger that moves, or leaves unseen, holds nothing.
}

void MyGesture_LongTouch::destroyF()
{
    const Ref<MyGesture_LongTouch> kept = this;
    m_down = m_up = nullptr;
    destroy(m_frames);
    MyGesture::destroyF();
}

void MyGesture_LongTouch::tell(const Value& callback) const
{
    FValue.isAbsent() ? Tool_Function::onRunFunction(callback) : Tool_Function::onRunFunction(callback, { FValue });
}

void MyGesture_LongTouch::onDown()
{
    if (std::exchange(m_isPressed, true))
        return;
    m_frames->add_delayFunction(bind<&MyGesture_LongTouch::onHeld>(this), m_seconds * Config::playSpeedTrue);
    tell(m_down);
}

void MyGesture_LongTouch::onHeld()
{
    end();
    tell(m_callback);
}

void MyGesture_LongTouch::onUp()
{
    if (!m_isPressed)
        return;
    end();
    tell(m_up);
}

void MyGesture_LongTouch::end()
{
    if (std::exchange(m_isPressed, false))
        m_frames->remove_delayFunction(bind<&MyGesture_LongTouch::onHeld>(this));
}
