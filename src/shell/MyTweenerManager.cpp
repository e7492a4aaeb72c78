#include "shell/MyTweenerManager.h"

#include "shell/MainManager.h"

REFLECT(MyTweenerManager, Object, newTween, addTmpTween, stopAll, Pause);

void MyTweenerManager::newTween(const Ref<DisplayObject>& object, const Ref<MyTween>& tween)
{
    std::erase_if(m_tweens, [&](const Ref<MyTween>& old) { return old->target == object; });
    if (!tween)
        return;
    m_tweens.push_back(tween);
    MainManager::getInstence()->addEnterFrameFun(bind<&MyTweenerManager::moveTweens>(this));
}

void MyTweenerManager::addTmpTween(const Ref<TmpTween>& tween)
{
    if (std::ranges::find(m_tmpTweens, tween) == m_tmpTweens.end())
        m_tmpTweens.push_back(tween);
    MainManager::getInstence()->addEnterFrameFun(bind<&MyTweenerManager::moveTmpTweens>(this));
}

void MyTweenerManager::stopAll()
{
    m_tweens.clear();
    MainManager::getInstence()->removeEnterFrameFun(bind<&MyTweenerManager::moveTweens>(this));
}

void MyTweenerManager::moveTweens()
{
    if (Pause)
        return;
    const std::vector<Ref<MyTween>> tweens = m_tweens; // Tweens come and go during the pass.
    for (const Ref<MyTween>& tween : tweens)
        if (std::ranges::find(m_tweens, tween) != m_tweens.end())
            tween->moveF();
}

void MyTweenerManager::moveTmpTweens()
{
    if (m_tmpTweens.empty())
        return MainManager::getInstence()->removeEnterFrameFun(bind<&MyTweenerManager::moveTmpTweens>(this));
    const std::vector<Ref<TmpTween>> tweens = m_tmpTweens;
    for (const Ref<TmpTween>& tween : tweens)
        tween->enterF();
    std::erase_if(m_tmpTweens, [](const Ref<TmpTween>& tween) { return tween->isEnd; });
}
