#include "ui/MyView/TmpMovieClip.h"

#include "assets/atlas/ISwfClip.h"
#include "display/stage.h"
#include "shell/Config.h"
#include "shell/Tool_Function.h"
#include "shell/Tool_ObjUtils.h"

REFLECT(TmpMovieClip, Sprite, addMC, stopF, playF, addStageRemoveListener, End);

static ISwfClip* playing(const Value& clip) { return dynamic_cast<ISwfClip*>(clip.object()); }

void TmpMovieClip::construct(const Ref<SwfSprite>& clip, const Function& callback, const Text& endAction)
{
    m_endAction = endAction;
    m_callback = callback;
    if (!clip)
        return onEnd();
    auto* player = playing(clip);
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

void TmpMovieClip::addMC(const Ref<SwfSprite>& clip)
{
    if (!clip)
        return;
    addChild(clip);
    m_clips->add(clip);
}

void TmpMovieClip::stopF()
{
    for (const Value clip : *m_clips)
        if (auto* player = playing(clip))
            player->stop();
}

void TmpMovieClip::playF()
{
    for (const Value clip : *m_clips)
        if (auto* player = playing(clip))
            player->play();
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
