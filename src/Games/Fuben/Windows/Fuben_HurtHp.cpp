#include "Games/Fuben/Windows/Fuben_HurtHp.h"

#include "assets/MySourceManager.h"
#include "shell/MainManagerOne.h"
#include "shell/Tool_ObjUtils.h"
#include "ui/MyView/MyMC.h"
#include "ui/MyView/MyViewNumsController.h"

REFLECT(Fuben_HurtHp, Sprite, enterF, end);

Fuben_HurtHp::Fuben_HurtHp() = default;
Fuben_HurtHp::~Fuben_HurtHp() = default;

void Fuben_HurtHp::construct(const Value& damage)
{
    touchable(false);
    m_frames = make<MainManagerOne>();
    m_frames->addEnterFrameFun(bind<&Fuben_HurtHp::enterF>(this));
    const Ref<SwfSprite> clip = MySourceManager::getInstance()->getMcFromSwf("SWF_Fuben", "mc_HurtHP流血");
    if (!clip)
        return;
    make<MyViewNumsController>(clip, nullptr, "SWF_Fuben")->onShowF("num_hp", damage);
    m_clip = make<MyMC>(clip);
    addChild(m_clip);
}

void Fuben_HurtHp::dispose()
{
    end = true;
    destroy(m_frames, m_clip);
    Sprite::dispose();
    retire();
}

void Fuben_HurtHp::enterF()
{
    if (!parent() || !m_clip || m_clip->isComplete())
        return destroyF();
    m_clip->enterPlayF();
    m_leap.carry(*this);
}
