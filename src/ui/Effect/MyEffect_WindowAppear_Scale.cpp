#include "ui/Effect/MyEffect_WindowAppear_Scale.h"

#include "display/stage.h"
#include "display/tween.h"
#include "shell/Config.h"

REFLECT(MyEffect_WindowAppear_Scale, Object);

void MyEffect_WindowAppear_Scale::construct(const Ref<DisplayObject>& window, const Function& onEnd)
{
    constexpr double small = 0.2, seconds = 0.2;
    m_window = window;
    m_onEnd = onEnd;
    m_frame = make<Sprite>();
    const Ref<Container> parent = window->parent();
    parent->addChildAt(m_frame, parent->getChildIndex(window));
    m_frame->addChild(window);
    m_frame->scale(small);
    m_frame->x(Config::stageW * (1 - small) / 2);
    m_frame->y(Config::stageH * (1 - small) / 2);
    m_frame->alpha(0.1);
    const Ref<Tween> tween = make<Tween>(m_frame, seconds, "easeOutBack");
    tween->moveTo(0, 0);
    tween->fadeTo(1);
    tween->scaleTo(1);
    tween->onComplete = bind<&MyEffect_WindowAppear_Scale::end>(this);
    Config::NowGpu->clock->add(tween);
}

void MyEffect_WindowAppear_Scale::end()
{
    if (const Ref<Container> parent = m_frame->parent(); parent && m_window->parent() == m_frame.get())
        parent->addChildAt(m_window, parent->getChildIndex(m_frame));
    m_frame->removeFromParent(true);
    if (const Function onEnd = std::exchange(m_onEnd, nullptr))
        onEnd();
    retire();
}
