#include "ui/classic/BTN_Original.h"

#include "assets/atlas/SwfMovieClip.h"
#include "shell/Tool_ObjUtils.h"
#include "ui/classic/Tool_SpriteOrg.h"

REFLECT(BTN_Original, Sprite, initTouch, removeTouch, setFrame, checkIn, pause, setAuto清理, change按钮区域, getValue,
    can滑入);

void BTN_Original::construct(const Ref<DisplayObject>& clip)
{
    m_clip = clip;
    Tool_SpriteOrg::on替换父类(this, clip);
    m_area = make<BTN_Virtual>(BTN_Virtual::Square, list({ Ref(this) }));
    touchGroup = true;
    setFrame(1);
}

void BTN_Original::destroyF()
{
    const Ref<BTN_Original> kept = this;
    removeEventListener(Event::REMOVED_FROM_STAGE, bind<&BTN_Original::destroyF>(this));
    removeTouch();
    m_area = nullptr; // The area holds the button.
    if (const Ref<DisplayObject> clip = std::exchange(m_clip, nullptr))
        Tool_ObjUtils::destroyOrgSpr(clip);
    Tool_ObjUtils::destroyOrgSpr(this);
    retire();
}

void BTN_Original::setAuto清理() { addEventListener(Event::REMOVED_FROM_STAGE, bind<&BTN_Original::destroyF>(this)); }

void BTN_Original::initTouch(const Function& down, const Function& up, const Function& click, const Value& value)
{
    removeTouch();
    m_down = down;
    m_up = up;
    m_click = click;
    m_value = value;
    m_tracker = make<MyMouseEvent>(this);
    m_tracker->setValue("down事件", bind<&BTN_Original::onDown>(this));
    m_tracker->setValue("move事件", bind<&BTN_Original::onMove>(this));
    m_tracker->setValue("up事件", bind<&BTN_Original::onUp>(this));
}

void BTN_Original::removeTouch()
{
    m_down = m_up = m_click = nullptr;
    m_value = nullptr;
    destroy(m_tracker);
}

void BTN_Original::setFrame(int frame)
{
    if (std::exchange(m_frame, frame) == frame)
        return;
    if (auto* movie = dynamic_cast<SwfMovieClip*>(m_clip.get()); movie && movie->totalFrames() >= frame)
        movie->gotoAndStop(frame - 1);
}

void BTN_Original::pause(bool pauses)
{
    m_isPaused = pauses;
    setFrame(pauses ? 3 : 1);
}

bool BTN_Original::checkIn(double x, double y) const
{
    return !isShut() && m_area && m_area->checkIn(static_cast<int>(x), static_cast<int>(y));
}

void BTN_Original::tell(const Function& callback) const
{
    if (callback)
        m_value.isAbsent() ? callback() : callback(m_value);
}

void BTN_Original::onDown()
{
    if (isShut())
        return;
    setFrame(2);
    tell(m_down);
}

void BTN_Original::onMove(const Ref<MouseEvent>& event)
{
    if (isShut())
        return;
    if (event) {
        if (m_frame != 1)
            return;
        if (can滑入)
            tell(m_down);
        setFrame(2);
    } else {
        if (m_frame == 2)
            tell(m_up);
        setFrame(1);
    }
}

void BTN_Original::onUp(const Ref<MouseEvent>& event)
{
    if (isShut())
        return;
    setFrame(1);
    if (event && checkIn(event->localX() + x(), event->localY() + y())) {
        tell(m_up);
        tell(m_click);
    }
}
