#include "engine/movie/QGameMovieClip.h"

#include "engine/assets/QAssetManager.h"

REFLECT(QGameMovieClip, QMovieClip, play, stop, readonly(isPlay), gotoAndPlay, gotoAndStop, nextFrame, prevFrame,
    readonly(currentFrame), readonly(totalFrame), gotoAndStopLabel, gotoAndPlayLabel, getLabelObj, getLabels,
    getIsExistLabel, getCurrLabel, getCurrLabelObj, getCurrArea, turnDirection, readonly(mcName), mcObj, qcs);

void QGameMovieClip::construct(const Value& libraryOrName, const Text& name)
{
    const Value library
        = libraryOrName.isText() ? QAssetManager::getInstance()->getLibObj(libraryOrName.text()) : libraryOrName;
    if (library.isAbsent())
        throw Error("There is no engine library " + libraryOrName.toText().string());
    const auto* skeletons = library["aliasObj"].as<Map>();
    const Text chosen = name                          ? name
        : library["mcObjs"].has("root") || !skeletons ? Text("root")
                                                      : skeletons->keyAt(0).text();
    if (!skeletons || !skeletons->has(chosen))
        return;
    qcs = make<QMovieClipSkel>(library, chosen);
    qcs->isInEffectMC = true;
    mcObj = qcs->mcObj;
    if (!mcObj.has("direction"))
        mcObj.set("direction", 1);
    addChild(qcs);
}

void QGameMovieClip::play()
{
    if (qcs)
        qcs->play();
}

void QGameMovieClip::stop()
{
    if (qcs)
        qcs->stop();
}

void QGameMovieClip::gotoAndPlay(int frame)
{
    if (qcs)
        qcs->gotoAndPlay(frame);
}

void QGameMovieClip::gotoAndStop(int frame)
{
    if (qcs)
        qcs->gotoAndStop(frame);
}

void QGameMovieClip::nextFrame()
{
    if (qcs)
        qcs->nextFrame();
}

void QGameMovieClip::prevFrame()
{
    if (qcs)
        qcs->prevFrame();
}

Value QGameMovieClip::gotoAndStopLabel(const Text& label) { return qcs ? qcs->gotoAndStopLabel(label) : Value(); }

Value QGameMovieClip::gotoAndPlayLabel(const Text& label, bool, bool reverse)
{
    return qcs ? qcs->gotoAndPlayLabel(label, true, reverse) : Value();
}

void QGameMovieClip::turnDirection()
{
    if (qcs)
        qcs->turnDirection();
}

double QGameMovieClip::width() const { return qcs ? qcs->width() * std::abs(scaleX()) : QMovieClip::width(); }
double QGameMovieClip::height() const { return qcs ? qcs->height() * scaleY() : QMovieClip::height(); }

void QGameMovieClip::addEventListener(const Text& type, const Function& listener)
{
    qcs ? qcs->addEventListener(type, listener) : QMovieClip::addEventListener(type, listener);
}

void QGameMovieClip::removeEventListener(const Text& type, const Function& listener)
{
    qcs ? qcs->removeEventListener(type, listener) : QMovieClip::removeEventListener(type, listener);
}

void QGameMovieClip::dispatchEvent(const Ref<Event>& event)
{
    qcs ? qcs->dispatchEvent(event) : QMovieClip::dispatchEvent(event);
}
