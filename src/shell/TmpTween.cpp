#include "shell/TmpTween.h"

#include "shell/Config.h"
#include "shell/MainManager.h"
#include "shell/MyTweenerManager.h"
#include "shell/Tool_Function.h"

REFLECT(TmpTween, Object, enterF, isEnd);

void TmpTween::construct(const Ref<Tween>& tween, const Value& onEnd, const Ref<List>& endValues)
{
    m_tween = tween;
    m_onEnd = onEnd;
    m_endValues = endValues;
    if (tween)
        tween->onComplete = nullptr; // TmpTween tells the end itself.
    MainManager::getInstence()->MTM->addTmpTween(this);
}

void TmpTween::enterF()
{
    const Ref<Tween> tween = m_tween;
    if (tween)
        tween->advanceTime(1.0 / Config::playSpeedTrue);
    isEnd = !tween || tween->isComplete();
    if (!tween || !isEnd)
        return;
    m_tween = nullptr;
    const Value function = std::exchange(m_onEnd, {});
    if (m_endValues)
        Tool_Function::onRunFunction(function, { m_endValues });
    else
        Tool_Function::onRunFunction(function);
}
