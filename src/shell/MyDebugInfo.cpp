#include "shell/MyDebugInfo.h"

#include "display/stage.h"
#include "display/touch_event.h"
#include "object/statics.h"
#include "shell/Config.h"

REFLECT(MyDebugInfo, Object, Instance, Trace, TraceF);

Ref<MyDebugInfo> MyDebugInfo::Instance;
static const Statics statics(Lifetime::Run, MyDebugInfo::Instance);

void MyDebugInfo::construct()
{
    TextFormat format;
    format.size = 16;
    format.color = 0xFFFFFF;
    m_text = make<TextField>(Config::stageW - 100, Config::stageH - 50, "", format);
    m_text->x(100);
    m_text->touchable(false);
    m_button = make<Shape>();
    m_button->beginFill(0xFFFF00);
    m_button->drawCircle(10, 10, 20);
    m_button->endFill();
    m_button->addEventListener(MouseEvent::MOUSE_DOWN, bind<&MyDebugInfo::onToggle>(this));
}

void MyDebugInfo::TraceF(const Text& text)
{
    for (const Ref<DisplayObject>& part : { Ref<DisplayObject>(m_text), Ref<DisplayObject>(m_button) })
        Config::mStage->addChild(part);
    Text all = m_text->text() + text;
    m_text->text(all);
    while (m_text->textHeight() > m_text->height() && all.contains("\n")) { // The last lines stay in sight.
        all = all.substring(all.indexOf("\n") + 1);
        m_text->text(all);
    }
}

void MyDebugInfo::Trace(const Text& text)
{
    if (!Instance)
        Instance = make<MyDebugInfo>();
    Instance->TraceF(text);
}

void MyDebugInfo::destroyF()
{
    if (const Ref<MyDebugInfo> shown = std::exchange(Instance, nullptr)) {
        shown->m_text->removeFromParent(true);
        shown->m_button->removeFromParent(true);
    }
}
