#include "ui/MyView/TmpMovieClip.h"

#include "assets/atlas/ISwfClip.h"
#include "display/stage.h"
#include "shell/Config.h"
#include "shell/Tool_Function.h"
#include "shell/Tool_ObjUtils.h"

REFLECT(TmpMovieClip, ClipGroup, addStageRemoveListener);

void TmpMovieClip::construct(const Ref<SwfSprite>& clip, const Function& callback, const Text& endAction)
{
    m_endAction = endAction;
    m_callback = callback;
    if (!clip)
        return onEnd();
    auto* player = dynamic_cast<ISwfClip*>(clip.get());
    if (!player && m_endAction != End_touch)
        throw Error("TmpMovieClip参数错误");
    addMC(clip);
    if (!player || m_endAction == End_never)
        addEventListener(Event::ADDED_TO_STAGE, bind<&TmpMovieClip::waitForTouch>(this));
    if (!player)
        return;
    player->loop = m_endAction == End_never;
    if (!player->loop)
        player->completeFunction = bind<&TmpMovieClip::onEnd>(this);
    player->play();
}

void TmpMovieClip::dispose()
{
    if (std::exchange(End, true))
        return;
    const Ref<TmpMovieClip> kept = this;
    m_callback = nullptr;
    waitFor(nullptr);
    destroy(m_clips);
    Sprite::dispose();
    retire();
}

void TmpMovieClip::addStageRemoveListener()
{
    addEventListener(Event::REMOVED_FROM_STAGE, bind<&TmpMovieClip::destroyF>(this));
}

void TmpMovieClip::onEnd()
{
    const Ref<TmpMovieClip> kept = this;
    stopF();
    if (m_endAction == End_touch)
        waitForTouch();
    else if (m_endAction == End_touchScreen)
        waitFor(Config::NowGpu->stage);
    else if (m_endAction == End_go || m_endAction == End_stay)
        runCallback();
    if (m_endAction == End_go)
        destroyF();
}

void TmpMovieClip::runCallback()
{
    if (const Function callback = std::exchange(m_callback, nullptr))
        callback();
}

void TmpMovieClip::waitForTouch()
{
    Tool_Function::onTouchable(this);
    waitFor(this);
}

void TmpMovieClip::waitFor(const Ref<DisplayObject>& touched)
{
    const Function listener = bind<&TmpMovieClip::onTouch>(this);
    if (m_touched)
        m_touched->removeEventListener(TouchEvent::TOUCH, listener);
    m_touched = touched;
    if (m_touched)
        m_touched->addEventListener(TouchEvent::TOUCH, listener);
}

void TmpMovieClip::onTouch(const Ref<TouchEvent>& event)
{
    if (!event->getTouch(m_touched, TouchPoint::ENDED))
        return;
    const Ref<TmpMovieClip> kept = this;
    waitFor(nullptr);
    runCallback();
    destroyF();
}
