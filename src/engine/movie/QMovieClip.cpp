#include "engine/movie/QMovieClip.h"

#include "device/device.h"
#include "display/stage.h"
#include "engine/assets/QAssetManager.h"
#include "engine/assets/clip_frames.h"
#include "engine/movie/ClipEffects.h"
#include "engine/movie/ExecQScript.h"
#include "engine/movie/QBlendMode.h"
#include "engine/movie/QMovieClipSkel.h"
#include "engine/movie/QQuadSection.h"
#include "engine/movie/QSprite3D.h"
#include "object/finally.h"
#include "shell/Config.h"

REFLECT(QMovieClip, QSprite, className, EVENT_FRAME_COMPLETE, EVENT_MOVE, EVENT_ENTER_FRAME, EVENT_MC_NAME,
    EVENT_MC_FONT, EVENT_AREA, EVENT_GOTOANDPLAYLABEL, EVENT_ADD_EFFECT_FLOOR, EVENT_MC_PROP, EVENT_MC_DISPOSE,
    EVENT_MC_INIT, EVENT_MC_FRAME_GET_WORKER_FIN, EVENT_ADD_AROUND_SOUND, EVENT_FRAME_INFO, EVENT_ADD_MOVIE_CLIP,
    setMovieObject, setSameMovieObject, play, stop, gotoAndPlay, gotoAndStop, playMovieClip, stopMovieClip,
    gotoAndPlay2, gotoAndStop2, nextFrame, prevFrame, readonly(isPlay), readonly(isLoopStop), readonly(currentFrame),
    readonly(totalFrame), timeScale, gotoAndPlayLabel, gotoAndStopLabel, getIsExistLabel, getLabelObj, getLabels,
    getLabelObject, currPlayLabel, getCurrLabel, getCurrLabelObj, getParentPlayLabel, readonly(mcName), libObj, mcObj,
    currFrameObj, currFrame, frameTime, realTimeScale, isLoop, isAutoStop, reverse, isStopChild, isPlayChild, isDispose,
    cn, obj, missionObj, getCurrArea, getCurrAreaObj, getCurrAreaById, flushAreaMovieClip, getFrameMoveObj, getScaleMo,
    getFrameObject, moveR, getCurrPaths, getCurrPathById, getCurrFrameInfo, formatProperty, isInEffectMC, ecq,
    readonly(realScale), setLibScale, getLibScale, jScale, cloneScale, direction, turnDirection, formatPix,
    replaceLinkDisplay, scaleLinkDisplay, visibleLinkDisplay, getLinkDisplay, getLibNameDisplay, getTextureGroupName,
    getChildByTextureGroupName, addMerge, removeMerge, bindDisplay, removeBindDisplay, getBindDisplay, flushBindDisplay,
    getCurrTexture, isMovie, flattenIsMovie, isInPDP, flushMCNameListener, img_depth, displayLibName,
    readonly(displaySrcLibName), setDisplayLinkName, op);

static Value libraryOf(const Value& libraryOrName)
{
    return libraryOrName.isText() ? QAssetManager::getInstance()->getLibObj(libraryOrName.text()) : libraryOrName;
}

void QMovieClip::construct(const Value& library, const Text& mcName, double scale_, bool delayInit, bool isInSkel,
    bool set_blendMode, const Value& set_libScale, const Value& srcLibObj)
{
    QBlendMode::registerModes();
    if (library.isAbsent())
        return;
    m_isInSkeleton = isInSkel;
    m_setsBlendMode = set_blendMode;
    m_secondLibrary = srcLibObj;
    touchable(false);
    setMovieObject(library, mcName, scale_, delayInit, set_libScale);
}

// Set-up

void QMovieClip::setMovieObject(
    const Value& library, const Text& mcName, double scale_, bool delayInit, const Value& set_libScale)
{
    libObj = libraryOf(library);
    if (libObj.isAbsent())
        return;
    m_name = mcName ? mcName : Text("root");
    const Value record = libObj["mcObjs"][m_name];
    if (record.isAbsent() || record["init"]) {
        if (const auto* skeletons = libObj["aliasObj"].as<Map>(); skeletons && m_name == "root")
            m_name = skeletons->keyAt(0).text();
        return;
    }
    start(record, scale_, set_libScale, delayInit);
}

void QMovieClip::start(const Value& record, double scale, const Value& libraryScale, bool isLater)
{
    mcObj = record;
    setRecord();
    m_isNew = true;
    const double screenHeight = record["screenH"].number();
    m_libraryScale = libraryScale.isNumber() ? libraryScale.number()
        : screenHeight > 0 && Config::NowGpu ? Config::NowGpu->stage->stageHeight / screenHeight
                                             : 1;
    m_direction = 1;
    currFrame = -1;
    m_begin = 0;
    m_end = -1;
    isLoop = true;
    m_areas = nullptr;
    m_shownAt = 0;
    this->scale(scale);
    if (!isLater)
        advanceTime(0);
}

void QMovieClip::setRecord()
{
    expandClip(mcObj);
    for (const auto& [area, clip] : std::exchange(m_areaClips, {}))
        if (clip)
            clip->removeFromParent(true);
    forgetLayers();
    m_totalFrame = mcObj["totalFrame"].integer();
    m_timeScale = m_labelTimeScale = realTimeScale = 1;
    frameTime = mcObj["frameTime"].integer();
}

void QMovieClip::setSameMovieObject(const Value& library)
{
    const Value other = libraryOf(library);
    const Value record = other["mcObjs"][m_name];
    if (record.isAbsent() || record["init"])
        return;
    libObj = other;
    mcObj = record;
    setRecord();
    m_shownAt = 0;
    advanceTime(0);
}

void QMovieClip::setDisplayLinkName(const Text& name, const Value& library)
{
    keepSourceLink();
    if (name != m_name || libraryOf(library) != libObj)
        setMovieObject(library, name);
}

void QMovieClip::dispose()
{
    if (std::exchange(isDispose, true))
        return;
    const Ref<QMovieClip> kept = this;
    stop();
    if (m_effects)
        m_effects->endLabel(true);
    disposeLayerImg();
    for (const Bound& bound : std::exchange(m_bound, {}))
        bound.display->removeFromParent(true);
    for (const auto& [area, clip] : std::exchange(m_areaClips, {}))
        if (clip)
            clip->removeFromParent(true);
    if (const Ref<ExecQScript> runner = std::exchange(ecq, nullptr))
        runner->dispose();
    removeFromParent();
    dispatchEventWith(EVENT_MC_DISPOSE);
    QSprite::dispose();
    retire();
}

// Going on

void QMovieClip::advanceTime(double seconds)
{
    const double now = Device::current().now();
    if (!(now - m_shownAt > frameTime) || mcObj.isAbsent())
        return;
    if (m_isShowing) {
        m_isDue = m_isDue || seconds == 0;
        return;
    }
    const Ref<QMovieClip> kept = this;
    m_shownAt = now;
    step(seconds != 0);
}

void QMovieClip::step(bool isTick)
{
    const int request = m_requests;
    const int last = m_end < 0 ? m_totalFrame - 1 : std::min(m_end, m_totalFrame - 1);
    const bool isFirst = currFrame < 0 || (reverse && currFrame > last);
    if (!isFirst) {
        if (isTick && ecq)
            ecq->frameComplete(currFrame);
        if (request != m_requests)
            return;
        if (m_totalFrame == 1)
            return repeatSingleFrame();
    }
    int next = currFrame + (reverse ? -1 : 1);
    const bool isOver = reverse ? next < (m_label ? m_begin : 0) : next > last;
    if (isOver && !isLoop) {
        stopMovieClip();
        complete();
        m_isLoopStop = true;
        return;
    }
    if (isOver && reverse) {
        next = last;
    } else if (isOver) {
        complete();
        if (request != m_requests) // Another label follows, or a listener has other plans.
            return;
        next = m_begin;
    }
    currFrame = next;
    show(isFirst);
}

void QMovieClip::repeatSingleFrame()
{
    if (!isLoop) {
        stopMovieClip();
        complete();
        m_isLoopStop = true;
        return;
    }
    const int request = m_requests;
    complete();
    if (request != m_requests)
        return;
    if (const Value move = getScaleMo(currFrameObj); !move.isAbsent())
        dispatchEventWith(EVENT_MOVE, false, move);
    if (!m_areas.isAbsent())
        dispatchEventWith(EVENT_AREA, false, m_areas);
    const std::vector<Ref<DisplayObject>> all = children();
    for (const Ref<DisplayObject>& child : all)
        if (auto* clip = dynamic_cast<QMovieClip*>(child.get()); clip && drives(*clip))
            clip->nextFrame();
    tellRest();
}

void QMovieClip::complete()
{
    const int request = m_requests;
    dispatchEventWith(EVENT_FRAME_COMPLETE, false, m_label ? Value(m_label) : Value(nullptr));
    if (m_endLabel && request == m_requests)
        gotoAndPlayLabel(m_endLabel);
}

static int showing = 0; // Clips within each other. One that holds itself would never end.

void QMovieClip::show(bool isFirst)
{
    constexpr int deepest = 32;
    if (showing >= deepest)
        throw Error("The clip " + m_name.string() + " holds itself");
    ++showing;
    const Finally leave([] { --showing; });

    const Value content = mcObj["frameLayer"][currFrame];
    if (content.isAbsent())
        return;
    currFrameObj = content;
    m_isShowing = true;
    {
        const Finally finish([&] { m_isShowing = false; });
        showLayers(isFirst);
    }
    if (std::exchange(m_isDue, false))
        return step(false);
    act();
    if (std::exchange(m_isNew, false)) {
        dispatchEventWith(EVENT_MC_FRAME_GET_WORKER_FIN);
        dispatchEventWith(EVENT_MC_INIT);
    }
}

// Orders

void QMovieClip::playMovieClip()
{
    if (m_isPlaying)
        return;
    ++m_requests;
    m_isPlaying = true;
    m_isLoopStop = false;
    const bool staysOff = m_totalFrame <= 1 && isAutoStop;
    for (const Ref<DisplayObject>& child : std::vector(children()))
        if (auto* clip = dynamic_cast<QMovieClip*>(child.get())) {
            if (!clip->mcObj.isAbsent() && (staysOff || !keepsTime(*clip)))
                clip->playMovieClip();
        } else if (auto* skeleton = dynamic_cast<QMovieClipSkel*>(child.get())) {
            skeleton->play();
        } else if (auto* solid = dynamic_cast<QSprite3D*>(child.get())) {
            solid->play();
        } else if (auto* section = dynamic_cast<QQuadSectionMovieClip*>(child.get()); section && section->mc) {
            section->mc->playMovieClip();
        }
    if (!staysOff && Config::NowGpu)
        Config::NowGpu->clock->add(this);
}

void QMovieClip::stopMovieClip()
{
    m_isLoopStop = false;
    if (!m_isPlaying)
        return;
    ++m_requests;
    m_isPlaying = false;
    for (const Ref<DisplayObject>& child : std::vector(children()))
        if (auto* clip = dynamic_cast<QMovieClip*>(child.get()))
            clip->stopMovieClip();
        else if (auto* skeleton = dynamic_cast<QMovieClipSkel*>(child.get()))
            skeleton->stop();
        else if (auto* solid = dynamic_cast<QSprite3D*>(child.get()))
            solid->stop();
        else if (auto* section = dynamic_cast<QQuadSectionMovieClip*>(child.get()); section && section->mc)
            section->mc->stopMovieClip();
    if (Config::NowGpu)
        Config::NowGpu->clock->remove(this);
}

void QMovieClip::play()
{
    playMovieClip();
    isPlayChild = true;
    isStopChild = false;
}

void QMovieClip::stop()
{
    ++m_requests;
    stopMovieClip();
    isStopChild = true;
    isPlayChild = false;
}

void QMovieClip::gotoAndPlay(int frame)
{
    isStopChild = true;
    isPlayChild = false;
    gotoAndPlay2(frame);
}

void QMovieClip::gotoAndStop(int frame)
{
    isStopChild = true;
    isPlayChild = false;
    gotoAndStop2(frame);
}

// Just before the frame, which then comes at once.
void QMovieClip::put(int frame)
{
    ++m_requests;
    frame = std::clamp(frame, 0, std::max(m_totalFrame - 1, 0));
    currFrame = reverse ? frame + 1 : frame - 1;
    m_shownAt = 0;
    advanceTime(0);
}

void QMovieClip::gotoAndPlay2(int frame)
{
    forgetLayers();
    if (frame < m_begin || (m_end >= 0 && frame > m_end)) { // It leaves its label.
        m_begin = 0;
        m_end = -1;
    }
    put(frame);
    playMovieClip();
}

void QMovieClip::gotoAndStop2(int frame)
{
    stopMovieClip();
    m_begin = std::min(m_begin, std::max(frame, 0));
    m_end = -1;
    put(frame);
}

void QMovieClip::nextFrame()
{
    stopMovieClip();
    m_shownAt = 0;
    advanceTime(0);
}

void QMovieClip::prevFrame()
{
    stopMovieClip();
    if (currFrame <= 0)
        m_end = -1;
    put(currFrame > 0 ? currFrame - 1 : m_totalFrame - 1);
}

// Labels

Value QMovieClip::getCurrLabelObj() const
{
    const auto* labels = mcObj["frameLabels"].as<Map>();
    const auto holds = [&](const Value& label) {
        return !label.isAbsent() && label["begin"].integer() <= currFrame
            && (label["end"].isAbsent() || currFrame < label["end"].integer());
    };
    if (!labels)
        return nullptr;
    if (const Value& own = labels->get(m_label); holds(own))
        return own;
    for (const auto& [name, label] : *labels)
        if (holds(label))
            return label;
    return nullptr;
}

Value QMovieClip::gotoAndPlayLabel(const Text& label, bool isPlayToEnd, bool isReverse)
{
    reverse = isReverse;
    const auto* labels = mcObj["frameLabels"].as<Map>();
    if (!labels)
        return nullptr;
    const Ref<QMovieClip> kept = this;
    const Value chosen = labels->get(label);
    m_formerLabel = m_label;
    if (chosen.isAbsent()) {
        m_begin = 0;
        m_end = -1;
        m_label = nullptr;
        gotoAndPlay(0);
    } else {
        m_endLabel = chosen["e_label"].text();
        if (label != m_label && m_effects)
            m_effects->endLabel();
        m_label = label;
        m_begin = chosen["begin"].integer();
        m_end = chosen["end"].isAbsent() || isPlayToEnd ? -1 : chosen["end"].integer() - 1;
        isLoop = !chosen["noLoop"];
        if (isReverse && m_end < 0)
            m_end = m_totalFrame - 1;
        gotoAndPlay(isReverse ? m_end : m_begin);
    }
    if (cn == className)
        dispatchEventWith(EVENT_GOTOANDPLAYLABEL, false, label);
    if (const double scale = chosen["timeScale"].isNumber() ? chosen["timeScale"].number() : 1;
        std::exchange(m_labelTimeScale, scale) != scale)
        timeScale(m_timeScale);
    return chosen.isAbsent() ? Value(nullptr) : chosen;
}

Value QMovieClip::gotoAndStopLabel(const Text& label)
{
    const Value chosen = gotoAndPlayLabel(label);
    stop();
    return chosen;
}

// Speed

void QMovieClip::timeScale(double scale)
{
    m_timeScale = scale;
    if (mcObj.isAbsent())
        return;
    realTimeScale = scale * m_labelTimeScale;
    if (!(realTimeScale > 0))
        realTimeScale = 0.01;
    frameTime = static_cast<int>(std::min(mcObj["frameTime"].number() / realTimeScale, 1e9));
    for (const Ref<DisplayObject>& child : std::vector(children()))
        if (auto* clip = dynamic_cast<QMovieClip*>(child.get()))
            clip->timeScale(realTimeScale);
    followParent();
}

// One that has another speed than its parent goes on by itself.
void QMovieClip::followParent()
{
    const auto* outer = dynamic_cast<const QMovieClip*>(parent().get());
    if (!outer || outer->mcObj.isAbsent())
        return;
    const bool isInTime = outer->keepsTime(*this);
    if (!m_isPlaying && !isInTime && outer->m_isPlaying)
        playMovieClip();
    else if (m_isPlaying && isInTime && !isPlayChild)
        stopMovieClip();
}

bool QMovieClip::keepsTime(const QMovieClip& child) const
{
    return child.mcObj["frameTime"] == mcObj["frameTime"] && child.realTimeScale == realTimeScale;
}

bool QMovieClip::drives(const QMovieClip& child) const
{
    return !child.isStopChild && !child.isPlayChild && !child.mcObj.isAbsent() && keepsTime(child);
}
