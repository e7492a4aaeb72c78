#include "ui/Tools/AlertSmall.h"

#include "assets/EmbeddedLibrary.h"
#include "device/device.h"
#include "display/text/text_field.h"
#include "object/statics.h"
#include "shell/Config.h"
#include "shell/MainManager.h"
#include "shell/MyTweenerManager.h"
#include "shell/warn.h"
#include "ui/MyView/MyTextInput.h"
#include "ui/classic/LayerManager.h"
#include "ui/classic/MyMouseEvent.h"

REFLECT(AlertSmall, Object, showF, showHigher, clearAllF, stayTime, Class_AlertMc, NowMC, clickF);

Ref<AlertSmall> AlertSmall::NowMC;
std::deque<AlertSmall::Waiting> AlertSmall::Arr_waite;
static const Statics statics(Lifetime::Restart, [] { AlertSmall::clearAllF(); });

void AlertSmall::showF(const Text& str, bool clearOther, const Value& endFlag)
{
    if (!Class_AlertMc)
        return warn({ "AlertSmall暂未初始化！" });
    if (clearOther)
        clearAllF();
    if (str)
        Arr_waite.push_back({ str, endFlag });
    showNext();
}

void AlertSmall::showHigher(const Text& str, double height)
{
    showF(str);
    if (NowMC && NowMC->m_clip)
        NowMC->m_clip->y(NowMC->m_clip->y() - height);
}

void AlertSmall::clearAllF()
{
    Arr_waite.clear();
    if (const Ref<AlertSmall> shown = NowMC)
        shown->destroyF();
}

void AlertSmall::showNext()
{
    if (NowMC || Arr_waite.empty())
        return;
    const Waiting next = std::move(Arr_waite.front());
    Arr_waite.pop_front();
    NowMC = Ref<AlertSmall>::allocate();
    const Ref<AlertSmall> shown = NowMC;
    try {
        shown->construct(next.text, next.endFlag);
    } catch (const std::exception& error) {
        warn({ error.what() });
        clearAllF();
    }
}

void AlertSmall::construct(const Text& text, const Value& end)
{
    INFO = text;
    endFlag = end;
    MyTextInput::onHideF(true);
    m_clip = EmbeddedLibrary::create(Class_AlertMc);
    m_clip->getTextField("t1")->text("");
    LayerManager::getInstence()->viewLayer->addChild(m_clip);
    if (auto* clip = dynamic_cast<SwfMovieClip*>(m_clip.get()); clip && clip->totalFrames() > 1)
        clip->completeFunction = bind<&AlertSmall::onOpened>(this);
    else
        onOpened();
}

void AlertSmall::onOpened()
{
    if (!m_clip)
        return;
    const Ref<TextField> text = m_clip->getTextField("t1");
    text->isHtmlText(true);
    text->text(INFO);
    if (const Ref<DisplayObject> back = m_clip->getChildByName("_b"))
        back->height(text->textHeight() + 2 * (text->y() - back->y())); // The same margin above and below.
    MyMouseEvent::keep(m_clip);
    m_clip->addEventListener(MouseEvent::MOUSE_UP, bind<&AlertSmall::clickF>(this));
    m_timer = Device::current().after(stayTime, [this] { onStayed(); });
}

void AlertSmall::onStayed()
{
    if (!m_clip || std::exchange(isEnd, true))
        return;
    m_clip->touchable(false);
    const Ref<AlertSmall> kept = this;
    auto* ends = endFlag.as<Map>();
    if (!ends)
        return destroyF();
    const Value time = ends->get("time");
    const int frames
        = static_cast<int>(time.isAbsent() ? Config::playSpeedTrue / 2.0 : Config::playSpeedTrue * time.number());
    ends->remove("time");
    const Ref<List> names = list(), targets = list(), steps = list();
    for (const auto& [name, target] : *ends) {
        names->add(name);
        targets->add(target);
        steps->add((target.number() - Value(m_clip)[name].number()) / std::max(frames, 1));
    }
    make<MyTween>(m_clip, bind<&AlertSmall::clickF>(this))->init指定参数Change(names, targets, steps);
}

void AlertSmall::destroyF()
{
    if (NowMC != this)
        return;
    const Ref<AlertSmall> kept = this;
    m_timer.stop();
    if (const Ref<SwfSprite> clip = std::exchange(m_clip, nullptr)) {
        if (MainManager::_instence && MainManager::_instence->MTM)
            MainManager::_instence->MTM->newTween(clip);
        clip->removeFromParent(true);
    }
    NowMC = nullptr;
    retire();
    MyTextInput::onHideF(false);
    showNext();
}
