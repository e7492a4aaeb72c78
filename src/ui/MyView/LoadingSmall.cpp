#include "ui/MyView/LoadingSmall.h"

#include "assets/EmbeddedLibrary.h"
#include "assets/MySourceManager.h"
#include "display/stage.h"
#include "object/statics.h"
#include "shell/Config.h"
#include "shell/Tool_Function.h"
#include "ui/MyView/LayerGpuManager.h"
#include "ui/MyView/MyTextInput.h"
#include "ui/classic/LayerManager.h"
#include "ui/classic/MyMouseEvent.h"

REFLECT(LoadingSmall, Object, showF, removeF, countNum, One, onChangeTX);

Ref<LoadingSmall> LoadingSmall::One;
static const Statics statics(Lifetime::Restart, [] { LoadingSmall::removeF(); });

void LoadingSmall::showF(const Text& str, bool org)
{
    ++countNum;
    if (One)
        One->onChangeTX(str);
    else
        One = make<LoadingSmall>(str, org);
}

void LoadingSmall::removeF(int num)
{
    countNum = One ? std::max(0, countNum - num) : 0;
    if (countNum == 0)
        if (const Ref<LoadingSmall> shown = std::exchange(One, nullptr))
            shown->destroyF();
}

void LoadingSmall::construct(const Text& str, bool org)
{
    MyTextInput::onHideF(true);
    Screen::current().takeTouches();
    if (Config::NowGpu && MySourceManager::instance && !org && !LayerManager::isCovered())
        m_view = MySourceManager::instance->getSprFromSwf("SWF_Default", "spr_LoadSmall");
    if (m_view) {
        Tool_Function::onWindowFitScreen(m_view, 4);
        LayerGpuManager::instance->LayerTop->addChild(m_view);
        Tool_Function::onTouchable(m_view);
        // Drag gestures listen to the whole display.
        m_view->addEventListener(TouchEvent::TOUCH, [](const Ref<Event>& event) { event->stopPropagation(); });
    } else {
        m_view = EmbeddedLibrary::create("__Loading_Small");
        LayerManager::getInstence()->topLayer->addChild(m_view);
        if (!LayerManager::fit && Config::TypeFit == Config::Cover)
            Tool_Function::onWindowFitScreen(m_view);
        MyMouseEvent::keep(m_view);
    }
    onChangeTX(str);
}

void LoadingSmall::onChangeTX(const Text& str)
{
    for (const char* name : { "tx_name", "tx" })
        if (const Ref<TextField> text = m_view->getTextField(name))
            text->text(str ? str : "");
}

void LoadingSmall::destroyF()
{
    MyTextInput::onHideF(false);
    if (const Ref<SwfSprite> view = std::exchange(m_view, nullptr))
        view->removeFromParent(true);
    retire();
}
