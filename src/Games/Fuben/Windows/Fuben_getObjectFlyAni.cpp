#include "Games/Fuben/Windows/Fuben_getObjectFlyAni.h"

#include "display/stage.h"
#include "shell/Config.h"
#include "shell/MainManager.h"
#include "shell/MyTweenerManager.h"
#include "shell/Tool_ObjUtils.h"
#include "ui/MyView/LayerGpuManager.h"

REFLECT(Fuben_getObjectFlyAni, Object);

// Each step's callback holds the object, until the last one is done.

void Fuben_getObjectFlyAni::construct(const Ref<DisplayObject>& icon, double x, double y, double delaySeconds)
{
    m_icon = icon;
    m_goal = { x, y };
    if (delaySeconds <= 0)
        return rise();
    icon->visible(false);
    Config::NowGpu->clock->delayCall([kept = Ref(this)] { kept->rise(); }, delaySeconds, {});
}

bool Fuben_getObjectFlyAni::isOver()
{
    if (m_icon && m_icon->stage())
        return false;
    m_icon = nullptr;
    return true;
}

void Fuben_getObjectFlyAni::move(double seconds, const Function& onEnd, const std::function<void(Tween&)>& how)
{
    const Ref<Tween> tween = make<Tween>(m_icon, seconds);
    how(*tween);
    MainManager::getInstence()->MTM->addTmpTween(make<TmpTween>(tween, onEnd));
}

void Fuben_getObjectFlyAni::rise()
{
    if (isOver())
        return;
    m_icon->visible(true);
    move(
        1, [kept = Ref(this)] { kept->fly(); }, [&](Tween& tween) { tween.moveTo(m_icon->x(), m_icon->y() - 50); });
}

void Fuben_getObjectFlyAni::fly()
{
    if (!isOver())
        move(
            0.25, [kept = Ref(this)] { kept->vanish(); }, [&](Tween& tween) { tween.moveTo(m_goal.x, m_goal.y); });
}

void Fuben_getObjectFlyAni::vanish()
{
    if (isOver())
        return;
    move(
        0.25, [kept = Ref(this)] { destroy(kept->m_icon); },
        [&](Tween& tween) {
            tween.fadeTo(0);
            tween.scaleTo(0.1);
            tween.moveTo(m_icon->x() + 40, m_icon->y() + 40);
        });
}
