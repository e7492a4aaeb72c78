/*
 * Keeps one window over the stage that shows the log's text. `getInstance` makes it at the first
 * call, `show` fits it to the stage and fills it, and `flush` brings the text up to date, but only
 * while the window has a parent. Pressing starts a timer that takes the window away, and releasing
 * stops that timer.
 */
#include "engine/base/DebugWindow.h"

#include "device/device.h"
#include "display/stage.h"
#include "display/touch_event.h"
#include "engine/base/Log.h"
#include "object/statics.h"
#include "shell/Config.h"

REFLECT(DebugWindow, Sprite, getInstance, show, flush);

static Ref<DebugWindow> theWindow;
static const Statics statics(Lifetime::Run, [] { // The window listens to itself.
    if (const Ref<DebugWindow> former = std::exchange(theWindow, nullptr))
        former->dispose();
});

Ref<DebugWindow> DebugWindow::getInstance()
{
    if (!theWindow)
        theWindow = make<DebugWindow>();
    return theWindow;
}

void DebugWindow::construct()
{
    TextFormat format;
    format.color = 0xFFFFFF;
    m_text = make<TextField>(0, 0, "", format);
    m_text->autoSize("vertical");
    m_back->alpha(0.8);
    addChild(m_back);
    addChild(m_text);
    addEventListener(MouseEvent::MOUSE_DOWN, bind<&DebugWindow::onPress>(this));
    addEventListener(MouseEvent::MOUSE_UP, bind<&DebugWindow::onRelease>(this));
    addEventListener(MouseEvent::CLICK, bind<&DebugWindow::onClick>(this));
}

void DebugWindow::show()
{
    Config::mStage->addChild(this);
    m_back->size(Config::mStage->width(), Config::mStage->height());
    m_text->width(Config::mStage->width());
    m_text->text(Log::getDebugString());
    m_text->y(0);
}

void DebugWindow::flush(double delay)
{
    if (!parent())
        return;
    if (delay > 0 && !m_refresh) {
        // The timer calls back with 0, which skips this branch and updates the text.
        m_refresh = Device::current().after(delay, [this] { flush(0); });
        return;
    }
    m_refresh.stop();
    m_text->text(Log::getDebugString());
    // A text higher than the window is moved up until its last line shows: 900 on a height of 640
    // gives -260. A shorter one stays at 0.
    m_text->y(std::min(0.0, m_back->height() - m_text->height()));
}

void DebugWindow::onPress()
{
    m_closing = Device::current().after(2000, [this] { removeFromParent(); });
}

void DebugWindow::onClick()
{
    const double now = Device::current().runningTime();
    // The exchange stores this click for the next comparison. The first click finds -1e9 and so
    // never counts as a double one.
    if (parent() && now - std::exchange(m_lastClick, now) < 300)
        Device::current().clipboard(m_text->text().string());
}
