#include "engine/movie/QGameMovieClip.h"
#include "engine/assets/QAssetManager.h"

#include "display/stage.h"
#include "engine/movie/ExecQScript.h"
#include "shell/Config.h"

REFLECT(QGameMovieClip, QMovieClip, qcs);

void QGameMovieClip::construct(const Value& libraryOrName, const Text& name, double scale_, bool delayInit,
    bool isInSkel, bool set_blendMode, const Value& set_libScale, const Value& srcLibObj)
{
    const Value library = QAssetManager::libraryOf(libraryOrName);
    if (library.isAbsent())
        throw Error("There is no engine library " + libraryOrName.toText().string());
    const auto* skeletons = library["aliasObj"].as<Map>();
    const Text chosen = name || !skeletons || library["mcObjs"].has("root") ? name : skeletons->keyAt(0).text();
    if (!chosen || !skeletons || !skeletons->has(chosen))
        return QMovieClip::construct(
            library, name, scale_, delayInit, isInSkel, set_blendMode, set_libScale, srcLibObj);

    QMovieClip::construct();
    qcs = make<QMovieClipSkel>(library, chosen);
    qcs->isInEffectMC = true;
    qcs->addEventListener(EVENT_ENTER_FRAME, bind<&QGameMovieClip::onFrame>(this));
    mcObj = qcs->mcObj;
    if (!mcObj.has("direction"))
        mcObj.set("direction", 1);
    if (const int height = mcObj["screenH"].integer(); height > 0 && Config::NowGpu)
        libScale = Config::NowGpu->stage->stageHeight / height;
    addChild(qcs);
    onFrame();
}

// Whoever reads the areas of a clip's frame finds those of the skeleton there.
void QGameMovieClip::onFrame()
{
    if (!mcObj["frameObj"].as<Map>())
        mcObj.set("frameObj", record());
    const Value frames = mcObj["frameObj"];
    const int frame = qcs->currentFrame();
    if (frames[frame].isAbsent())
        frames.set(frame, record({ { "area", qcs->getCurrArea() } }));
    currFrameObj = frames[frame];
}

void QGameMovieClip::play() { qcs ? qcs->play() : QMovieClip::play(); }
void QGameMovieClip::stop() { qcs ? qcs->stop() : QMovieClip::stop(); }
void QGameMovieClip::gotoAndPlay(int frame) { qcs ? qcs->gotoAndPlay(frame) : QMovieClip::gotoAndPlay(frame); }
void QGameMovieClip::gotoAndStop(int frame) { qcs ? qcs->gotoAndStop(frame) : QMovieClip::gotoAndStop(frame); }
void QGameMovieClip::nextFrame() { qcs ? qcs->nextFrame() : QMovieClip::nextFrame(); }
void QGameMovieClip::prevFrame() { qcs ? qcs->prevFrame() : QMovieClip::prevFrame(); }

void QGameMovieClip::timeScale(double scale)
{
    if (!qcs)
        return QMovieClip::timeScale(scale);
    qcs->timeScale(scale);
    realTimeScale = scale;
}

Value QGameMovieClip::gotoAndStopLabel(const Text& label)
{
    return qcs ? qcs->gotoAndStopLabel(label) : QMovieClip::gotoAndStopLabel(label);
}

Value QGameMovieClip::gotoAndPlayLabel(const Text& label, bool isPlayToEnd, bool reverse)
{
    if (!qcs)
        return QMovieClip::gotoAndPlayLabel(label, isPlayToEnd, reverse);
    const Value chosen = qcs->gotoAndPlayLabel(label, true, reverse);
    currPlayLabel(qcs->getCurrLabel());
    realTimeScale = qcs->timeScale();
    return chosen;
}

Value QGameMovieClip::getLabelObj(const Text& label)
{
    return qcs ? qcs->getLabelObj(label) : QMovieClip::getLabelObj(label);
}

Value QGameMovieClip::getCurrArea(bool isDG) const
{
    return qcs ? qcs->getCurrArea(isDG) : QMovieClip::getCurrArea(isDG);
}

void QGameMovieClip::isInEffectMC(bool isInside)
{
    if (qcs)
        qcs->isInEffectMC = isInside;
    QMovieClip::isInEffectMC(isInside);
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
