#include "engine/sprites/QContralView.h"

#include "display/stage.h"
#include "display/tween.h"
#include "engine/sprites/QContral.h"
#include "shell/Config.h"

REFLECT(QContralView, QMovieClip, showContral);

static constexpr const char* buttons[] = { "top", "left", "right" };

void QContralView::construct(const Value& library, const Text& mcName, double scale_)
{
    QMovieClip::construct(library, mcName, scale_, false, false, true, nullptr);
    for (const char* button : buttons)
        light(button, false);
    touchable(true);
    addEventListener(TouchEvent::TOUCH, bind<&QContralView::onTouch>(this));
}

void QContralView::showContral(const Ref<QContral>& control)
{
    m_control = control.get();
    control->addToStage(this);
    y(Config::NowGpu->stage->stageHeight - height());
}

void QContralView::dispose()
{
    m_control = nullptr;
    m_presses.clear();
    if (const auto fade = std::exchange(m_fade, nullptr); fade && Config::NowGpu)
        Config::NowGpu->clock->remove(fade);
    QMovieClip::dispose();
}

void QContralView::visible(bool isVisible)
{
    if (std::exchange(m_isShown, isVisible) == isVisible || !Config::NowGpu)
        return;
    touchable(isVisible);
    if (m_fade)
        Config::NowGpu->clock->remove(m_fade);
    const Ref<Tween> fade = make<Tween>(Ref(this), 1, "easeOut");
    fade->fadeTo(isVisible ? 1 : 0);
    m_fade = fade;
    Config::NowGpu->clock->add(fade);
}

// Touches

void QContralView::onTouch(const Ref<TouchEvent>& event)
{
    const Ref<QContralView> kept = this;
    const Ref<List> touches = event->getTouches(this);
    for (const Value& one : touches->items) {
        const Ref<TouchPoint> touch = one.as<TouchPoint>();
        const char* const button = buttonAt({ touch->globalX, touch->globalY });
        auto known = std::ranges::find(m_presses, touch->id, &Press::finger);
        if (touch->phase == TouchPoint::ENDED) {
            if (known == m_presses.end())
                continue;
            const Press ended = *known;
            m_presses.erase(known);
            release(ended.button);
        } else if (button && touch->phase == TouchPoint::BEGAN) {
            m_presses.push_back({ touch->id, nullptr });
            press(m_presses.back(), button);
        } else if (button && known != m_presses.end() && known->button != buttons[0] && button != buttons[0]) {
            press(*known, button);
        }
    }
}

const char* QContralView::buttonAt(const Point& place) const
{
    const Ref<Stage> shown = stage();
    for (const char* name : buttons)
        if (const Ref<DisplayObject> button = shown ? getChildByName(name) : nullptr) {
            const Rectangle box = button->getBounds(shown.get());
            if (place.x >= box.x && place.x <= box.right() && place.y >= box.y && place.y <= box.bottom())
                return name;
        }
    return nullptr;
}

void QContralView::press(Press& press, const char* button)
{
    const char* const former = std::exchange(press.button, button);
    if (former == button)
        return;
    if (former)
        release(former);
    light(button, true);
    if (m_control)
        m_control->keyDown(button == buttons[0] ? "up" : button, true);
}

// Another finger may hold the same button.
void QContralView::release(const char* button)
{
    if (std::ranges::find(m_presses, button, &Press::button) != m_presses.end())
        return;
    light(button, false);
    if (m_control)
        m_control->keyDown(button == buttons[0] ? "up" : button, false);
}

void QContralView::light(const char* name, bool isPressed)
{
    if (const Ref<DisplayObject> button = getChildByName(name)) {
        button->alpha(isPressed ? 1 : 0.5);
        button->blendMode(isPressed ? "add" : "normal");
    }
}
