#include "ui/classic/TmpMovieClip_Ori.h"

#include "assets/atlas/ISwfClip.h"
#include "display/stage.h"
#include "shell/Config.h"
#include "shell/Tool_Function.h"
#include "shell/Tool_ObjUtils.h"

REFLECT(TmpMovieClip_Ori, ClipGroup);

void TmpMovieClip_Ori::construct(const Ref<SwfSprite>& clip, const Function& callback, const Text& endAction)
{
    m_callback = callback;
    m_endAction = endAction;
    addMC(clip);
    auto* player = dynamic_cast<ISwfClip*>(clip.get());
    if (!player)
        return onEnd();
    player->loop = false;
    player->completeFunction = bind<&TmpMovieClip_Ori::onEnd>(this);
    player->play();
}

void TmpMovieClip_Ori::dispose()
{
    if (std::exchange(End, true))
        return;
    const Ref<TmpMovieClip_Ori> kept = this;
    if (Config::mStage)
        Config::mStage->removeEventListener(MouseEvent::CLICK, bind<&TmpMovieClip_Ori::destroyF>(this));
    destroy(m_clips);
    Sprite::dispose();
    if (const Function callback = std::exchange(m_callback, nullptr))
        callback();
    retire();
}

void TmpMovieClip_Ori::onEnd()
{
    const Ref<TmpMovieClip_Ori> kept = this;
    stopF();
    const Function end = bind<&TmpMovieClip_Ori::destroyF>(this);
    if (m_endAction == "nor") {
        end();
    } else if (m_endAction == "点击") {
        Tool_Function::onTouchable(this);
        addEventListener(MouseEvent::CLICK, end);
    } else if (m_endAction == "屏幕点击") {
        Config::mStage->addEventListener(MouseEvent::CLICK, end);
    } else if (const Function callback = m_endAction == "手动" ? std::exchange(m_callback, nullptr) : nullptr) {
        callback();
    }
}
