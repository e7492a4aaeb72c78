#include "ui/MyView/TmpMovieClip_Ori.h"

#include "display/stage.h"
#include "shell/Config.h"

REFLECT(TmpMovieClip_Ori, Sprite, addMC, stopF, playF, End);

void TmpMovieClip_Ori::construct(const Ref<MovieClip>& clip, const Function& callback, const Text& endAction)
{
    m_callback = callback;
    m_endAction = endAction;
    clip->addFrameScript(clip->totalFrames(), bind<&TmpMovieClip_Ori::onEnd>(this));
    addMC(clip);
}

void TmpMovieClip_Ori::dispose()
{
    if (std::exchange(End, true))
        return;
    const Ref<TmpMovieClip_Ori> kept = this;
    if (Config::mStage)
        Config::mStage->removeEventListener(MouseEvent::CLICK, bind<&TmpMovieClip_Ori::destroyF>(this));
    removeFromParent();
    for (const Ref<MovieClip>& clip : std::exchange(m_clips, {}))
        clip->removeFromParent(true);
    Sprite::dispose();
    if (const Function callback = std::exchange(m_callback, nullptr))
        callback();
    retire();
}

void TmpMovieClip_Ori::addMC(const Ref<MovieClip>& clip)
{
    if (!clip)
        return;
    addChild(clip);
    m_clips.push_back(clip);
}

void TmpMovieClip_Ori::stopF()
{
    for (const Ref<MovieClip>& clip : m_clips)
        clip->stop();
}

void TmpMovieClip_Ori::playF()
{
    for (const Ref<MovieClip>& clip : m_clips)
        clip->play();
}

void TmpMovieClip_Ori::onEnd()
{
    const Ref<TmpMovieClip_Ori> kept = this;
    stopF();
    const Function end = bind<&TmpMovieClip_Ori::destroyF>(this);
    if (m_endAction == "nor")
        end();
    else if (m_endAction == "点击")
        addEventListener(MouseEvent::CLICK, end);
    else if (m_endAction == "屏幕点击")
        Config::mStage->addEventListener(MouseEvent::CLICK, end);
    else if (const Function callback = m_endAction == "手动" ? std::exchange(m_callback, nullptr) : nullptr)
        callback();
}
