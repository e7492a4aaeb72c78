#include "ui/MyView/MyQMovieClip.h"

#include "shell/Tool_Function.h"
#include "shell/warn.h"
#include "ui/MyView/MyMC.h"

REFLECT(MyQMovieClip, SwfSprite, gotoAndPlayLable, gotoAndStopLable, play, stop, gotoAndStop, gotoAndPlay,
    readonly(currentFrame), readonly(totalFrames), pauseF, resumeF, get区域, addSkelEventListener, qGameMc, nowLabel,
    loop, completeFunction);

void MyQMovieClip::construct(const Ref<QGameMovieClip>& clip)
{
    SwfSprite::construct();
    loop = false;
    qGameMc = clip;
    m_total = clip->totalFrame();
    clip->addEventListener(QMovieClip::EVENT_FRAME_COMPLETE, bind<&MyQMovieClip::onComplete>(this));
    addChild(clip);
    MyMC::addF(this);
}

void MyQMovieClip::dispose()
{
    const Ref<MyQMovieClip> kept = this;
    MyMC::removeF(this);
    completeFunction = nullptr;
    if (const Ref<QGameMovieClip> clip = std::exchange(qGameMc, nullptr))
        clip->removeFromParent(true);
    m_total = 0;
    SwfSprite::dispose();
    retire();
}

void MyQMovieClip::onComplete()
{
    if (const Function function = completeFunction)
        function();
}

void MyQMovieClip::gotoAndPlayLable(const Text& label) { choose(label, true); }
void MyQMovieClip::gotoAndStopLable(const Text& label) { choose(label, false); }

void MyQMovieClip::choose(const Text& label, bool plays)
{
    if (!qGameMc)
        return;
    nowLabel = label;
    Text shown = label;
    if (!qGameMc->getIsExistLabel(label)) {
        const std::size_t end = label.view().rfind('_');
        shown = label.view().substr(0, end == std::string_view::npos ? 0 : end);
        if (!qGameMc->getIsExistLabel(shown)) {
            shown = qGameMc->getCurrLabel();
            warn({ classLink, "没有动作：" + label });
        }
    }
    if (!shown)
        return;
    const bool isTurned = shown != label;
    if (qGameMc->qcs && !(isTurned && (label.endsWith("_hou") || label.endsWith("_zheng")))) // Front and back keep it.
        qGameMc->qcs->direction(isTurned && label.endsWith("_zuo") ? -1 : 1);
    const Value chosen = plays ? qGameMc->gotoAndPlayLabel(shown, loop) : qGameMc->gotoAndStopLabel(shown);
    if (chosen["begin"].isNumber()) {
        m_begin = chosen["begin"].integer();
        m_total = (chosen["end"].isNumber() ? chosen["end"].integer() : qGameMc->totalFrame()) - m_begin - 1;
    }
}

void MyQMovieClip::play(bool)
{
    if (qGameMc)
        qGameMc->play();
}

void MyQMovieClip::stop(bool)
{
    if (qGameMc)
        qGameMc->stop();
}

void MyQMovieClip::gotoAndStop(const Value& frame, bool)
{
    if (qGameMc)
        qGameMc->gotoAndStop(frame.integer() + m_begin);
}

void MyQMovieClip::gotoAndPlay(const Value& frameOrLabel, bool)
{
    if (frameOrLabel.isText())
        gotoAndPlayLable(frameOrLabel.text());
    else if (qGameMc)
        qGameMc->gotoAndPlay(frameOrLabel.integer() + m_begin);
}

void MyQMovieClip::addSkelEventListener(const Function& listener) const
{
    if (qGameMc && qGameMc->qcs)
        qGameMc->qcs->addSkelEventListener(listener);
}

void MyQMovieClip::hearEvents(const Value& callback)
{
    addSkelEventListener(whileAlive(this, [callback](const Value&, const Value& event) {
        const Value& data = event["data"];
        const Value text = data["stringValue"], number = data["intValue"];
        const Value told = text || number
            ? Value(record({ { "name", data["name"] }, { "str", text }, { "int", number } }))
            : data["name"];
        Tool_Function::onRunFunction(callback, { told });
    }));
}
