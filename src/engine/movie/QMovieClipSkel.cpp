/*
 * Plays a skeleton's animations as a timeline of numbered frames, where each label owns a range of
 * frames and frameTime() is the length of one frame in seconds. Every choice of a label ends in
 * gotoAndStopLabel; gotoAndPlayLabel and seek wrap it with m_isSeeking set, so that the frame is
 * told once, when they are done. While the clip runs, advanceTime counts frames and
 * onAnimationComplete closes a pass, and both report through tellFrame. Listeners may choose
 * another label in the middle of this, so callers compare m_requests before they go on. construct
 * must come first, since the other methods read mcObj and the skeleton.
 */
#include "engine/movie/QMovieClipSkel.h"

#include "display/stage.h"
#include "engine/assets/QAssetManager.h"
#include "engine/movie/ClipEffects.h"
#include "engine/movie/ExecQScript.h"
#include "engine/movie/QGameMovieClip.h"
#include "object/finally.h"
#include "shell/Config.h"
#include "shell/Tool_Function.h"

REFLECT(QMovieClipSkel, QSkeletonAnimation, play, stop, readonly(isPlay), gotoAndPlay, gotoAndStop, nextFrame,
    prevFrame, readonly(currentFrame), readonly(totalFrame), gotoAndStopLabel, gotoAndPlayLabel, getLabelObj, getLabels,
    getCurrLabel, getCurrLabelObj, getCurrArea, turnDirection, direction, readonly(mcName), libObj, mcObj, currLabel,
    currLabelObj, labelFrameI, currArea, isSkipFrame, isInEffectMC, isNoShowEffect, frameFunction, missionObj, ecq, obj,
    formatProperty);

QMovieClipSkel::QMovieClipSkel() = default;
QMovieClipSkel::~QMovieClipSkel() = default;

void QMovieClipSkel::construct(const Value& library, const Text& name)
{
    libObj = library.isText() ? QAssetManager::getInstance()->getLibObj(library.text()) : library;
    const Value skeletons = libObj["aliasObj"];
    // The condition groups as (name || no map): a given name is kept, and the first key is taken
    // only when the name is empty and there is a map to take it from.
    m_name = name || !skeletons.as<Map>() ? name : skeletons.as<Map>()->keyAt(0).text();
    mcObj = skeletons[m_name];
    QSkeletonAnimation::construct(mcObj["skelData"].as<SkeletonData>());
    touchable(false);
    // Written as a negation so that a value that is not a number fails too. The entry holds
    // seconds per frame despite its key, and advanceTime and seek need it above zero to count
    // frames.
    if (!(frameTime() > 0))
        mcObj.set("fps", 0.0416);
    if (const auto* labels = mcObj["labels"].as<List>()) {
        if (labels->length() > 0)
            gotoAndStop(0);
    } else {
        // There is no break, so the last animation not called "empty" wins. Only its name is kept
        // here; play() sets the animation itself.
        for (const SkeletonData::Animation& animation : skeleton()->animations)
            if (animation.name != "empty")
                currLabel = animation.name;
    }
    // The script runs last, when the label is already chosen, and only if the library carries the
    // "isTrusted" mark.
    if (const Value script = mcObj["scriptObj"][0]; script.isText() && libObj["isTrusted"]) {
        ecq = make<ExecQScript>(Ref(this));
        ecq->exeScript(script.text(), 0);
    }
}

void QMovieClipSkel::dispose()
{
    // Stopping and disposing may drop the last outside reference; this one keeps the object alive
    // until retire() has returned.
    const Ref<QMovieClipSkel> kept = this;
    stop();
    frameFunction = nullptr;
    // ecq is emptied before the runner is disposed, so a nested call finds null and does not
    // dispose it twice.
    if (const Ref<ExecQScript> runner = std::exchange(ecq, nullptr))
        runner->dispose();
    QSkeletonAnimation::dispose();
    retire();
}

// Labels

Value QMovieClipSkel::getLabels()
{
    if (mcObj["labels"].as<List>())
        return mcObj["labels"];
    // Called for its side effect alone: it fills m_labels, and the empty label makes it return
    // nothing.
    getLabelObj(nullptr);
    return m_labels;
}

Value QMovieClipSkel::getLabelObj(const Text& label)
{
    // Built on the first call and kept, so later changes to the list of labels do not show here.
    // Without such a list each animation but "empty" gets an empty record, which still tells a
    // known name from an unknown one.
    if (!m_labels) {
        m_labels = record();
        if (const auto* labels = mcObj["labels"].as<List>())
            for (const Value& one : labels->items)
                m_labels->set(one["label"], one);
        else
            for (const SkeletonData::Animation& animation : skeleton()->animations)
                if (animation.name != "empty")
                    m_labels->set(animation.name, record());
    }
    return label ? m_labels->get(label) : Value();
}

// False for a label without a record, which leaves the range of frames as it was.
bool QMovieClipSkel::choose(const Text& label)
{
    const auto* labels = mcObj["labels"].as<List>();
    // Without labels m_begin and m_end stay 0, so advanceTime counts no frames. A label already
    // chosen keeps its range without a search.
    if (!labels || (label == currLabel && !currLabelObj.isAbsent()))
        return true;
    currLabelObj = nullptr;
    for (int index = labels->length(); index-- > 0;)
        if (const Value& one = labels->at(index); one["label"] == label) {
            currLabelObj = one;
            m_labelIndex = index;
            m_begin = one["begin"].integer();
            m_end = one["end"].integer();
            return true;
        }
    return false;
}

Value QMovieClipSkel::gotoAndStopLabel(const Text& label)
{
    setAnimation(label, true); // The animation comes first: it may refuse the label.
    ++m_requests;
    // choose compares with the old currLabel, so it must run before the assignment below;
    // otherwise it would take the new label for the present one and keep the old range.
    choose(label);
    m_frame = m_begin;
    currLabel = label;
    m_playsThrough = false;
    m_isStopped = true;
    m_time = 0;
    m_isPlaying = false;
    if (Config::NowGpu)
        Config::NowGpu->clock->remove(this);
    // Copied before tellFrame, whose listeners may choose another label and so replace
    // currLabelObj.
    const Value chosen = currLabelObj;
    if (!m_isSeeking) {
        show(0, -1);
        tellFrame();
    }
    return chosen;
}

Value QMovieClipSkel::gotoAndPlayLabel(const Text& label, bool loop, bool)
{
    // With the flag set, gotoAndStopLabel neither shows nor tells the frame. The old value is put
    // back, even after a throw, so a seek around this call stays silent too.
    const bool isSeeking = std::exchange(m_isSeeking, true);
    {
        const Finally restore([&] { m_isSeeking = isSeeking; });
        gotoAndStopLabel(label);
    }
    setAnimation(label, loop);
    m_isStopped = false;
    m_isPlaying = true;
    if (Config::NowGpu)
        Config::NowGpu->clock->add(this);
    const Value chosen = currLabelObj;
    // Set for each label, falling back to 1, so the speed of the label before does not carry over.
    timeScale(chosen["timeScale"].isNumber() ? chosen["timeScale"].number() : 1);
    if (!m_isSeeking)
        tellFrame();
    return chosen;
}

// Frames

void QMovieClipSkel::gotoAndPlay(int frame) { seek(frame, true); }
void QMovieClipSkel::gotoAndStop(int frame) { seek(frame, false); }
// Both steps wrap and leave the clip playing: of 10 frames, next goes from 9 to 0 and prev from 0
// to 9.
void QMovieClipSkel::nextFrame() { seek(m_frame + 1 >= totalFrame() ? 0 : m_frame + 1, true); }
void QMovieClipSkel::prevFrame() { seek(m_frame > 0 ? m_frame - 1 : totalFrame() - 1, true); }

void QMovieClipSkel::seek(int frame, bool plays)
{
    const auto* labels = mcObj["labels"].as<List>();
    if (!labels)
        return;
    const auto covers
        = [&](const Value& label) { return label["begin"].integer() <= frame && frame < label["end"].integer(); };
    // The clip stays in its own label where two share frames.
    Value label = covers(currLabelObj) ? currLabelObj : Value();
    for (int index = labels->length(); label.isAbsent() && index-- > 0;)
        if (covers(labels->at(index)))
            label = labels->at(index);
    // A frame outside all labels, such as a negative one, changes nothing.
    if (label.isAbsent())
        return;
    constexpr double rounding = 0.0001; // The error of times in skeletons: what comes with the frame must be in it.
    // Counted from the label's start: with begin 10 and a frame time of 0.0416, frame 12 lies at 2
    // * 0.0416 + 0.0001 = 0.0833 seconds.
    const double time = (frame - label["begin"].integer()) * frameTime() + rounding;
    // Must be read before the calls below, which set the animation anew and change currLabel.
    const bool goesOn = label["label"] == currLabel && time >= animationTime();
    const double since = goesOn ? animationTime() : -1; // A skeleton stepped frame by frame tells each event once.
    const bool isSeeking = std::exchange(m_isSeeking, true);
    {
        const Finally restore([&] { m_isSeeking = isSeeking; });
        if (plays)
            gotoAndPlayLabel(label["label"].text());
        else
            gotoAndStopLabel(label["label"].text());
    }
    // The call above left m_frame at the label's first frame. The request is noted after it, since
    // it raised the counter itself; a change from here on comes from a listener during show.
    m_frame = frame;
    const int request = m_requests;
    show(time, since);
    if (request == m_requests)
        tellFrame();
}

void QMovieClipSkel::play()
{
    const auto* labels = mcObj["labels"].as<List>();
    if (labels && labels->length() > 0 && !currLabel) {
        gotoAndPlayLabel(labels->at(0)["label"].text());
        // Set after the call, because choosing a label clears it.
        m_playsThrough = true;
        return;
    }
    // construct left only the name where there are no labels, so the first play has to set the
    // animation.
    if (!labels && currLabel && !hasAnimation())
        setAnimation(currLabel, true);
    m_isStopped = false;
    m_isPlaying = true;
    if (Config::NowGpu)
        Config::NowGpu->clock->add(this);
}

void QMovieClipSkel::stop()
{
    // Label, frame and m_time stay, so play() goes on from here. m_requests is not raised, which
    // is why onAnimationComplete tests m_isStopped as well.
    m_isStopped = true;
    m_isPlaying = false;
    if (Config::NowGpu)
        Config::NowGpu->clock->remove(this);
}

void QMovieClipSkel::advanceTime(double seconds)
{
    const Ref<QMovieClipSkel> kept = this;
    const int request = m_requests;
    m_isPassed = false;
    if (isSkipFrame)
        QSkeletonAnimation::advanceTime(seconds);
    // At most one frame is counted per call and the rest is carried over: with a frame time of
    // 0.0416 and steps of 0.016, the third call reaches 0.048, counts a frame and keeps 0.0064.
    m_time += seconds;
    const double frame = frameTime();
    if (m_time < frame || request != m_requests)
        return;
    m_time -= frame;
    if (!isSkipFrame)
        QSkeletonAnimation::advanceTime(frame);
    // Whatever ended a pass has told the first frame already.
    if (!m_isPassed && request == m_requests && m_frame + 1 < m_end) {
        ++m_frame;
        tellFrame();
    }
}

void QMovieClipSkel::onAnimationComplete()
{
    m_isPassed = true;
    const int request = m_requests;
    // Tells the frames the count has not reached, so that none is left out of a pass: with m_end
    // 15 and m_frame 12, frames 13 and 14 follow before the completion event.
    while (m_frame + 1 < m_end) {
        ++m_frame;
        tellFrame();
        if (request != m_requests)
            return;
    }
    dispatchEventWith(QMovieClip::EVENT_FRAME_COMPLETE, false, currLabel);
    if (ecq)
        ecq->frameComplete(0);
    if (m_isStopped || request != m_requests)
        return;
    if (m_playsThrough) {
        const auto* labels = mcObj["labels"].as<List>();
        // Wraps after the last label: of 3 labels, index 2 leads to (2 + 1) % 3 = 0. The list is
        // not empty here, as play() checked it before setting m_playsThrough.
        gotoAndPlayLabel(labels->at((m_labelIndex + 1) % labels->length())["label"].text());
        m_playsThrough = true;
        return;
    }
    m_frame = m_begin;
    tellFrame();
}

void QMovieClipSkel::tellFrame()
{
    const Ref<QMovieClipSkel> kept = this;
    // Areas and effects are stored by label and by offset within it: frame 12 of a label that
    // begins at 10 reads entry 2.
    labelFrameI = m_frame - m_begin;
    currArea = mcObj["areaObject"][currLabel][labelFrameI];
    if (!currArea.isAbsent())
        dispatchEventWith(QMovieClip::EVENT_AREA, false, currArea);
    if (const Value effects = mcObj["effects"][currLabel][labelFrameI]; !effects.isAbsent() && !isNoShowEffect)
        makeEffects(effects);
    if (hasEventListener(QMovieClip::EVENT_ENTER_FRAME))
        dispatchEventWith(QMovieClip::EVENT_ENTER_FRAME);
    if (frameFunction)
        Tool_Function::onRunFunction(frameFunction);
}

// Effects lie in the clip's game clip, or beside that one.
EffectHost QMovieClipSkel::effectHost()
{
    const Ref<Container> outer = parent();
    EffectHost host{ Ref(this), libObj, timeScale(), m_direction, false, true, outer, Ref(this), {}, !isInEffectMC };
    // By default effects go into the parent, next to this clip, and need its matrix. Inside a game
    // clip they move one level further out, so the matrices of both levels are combined, the inner
    // one applied first.
    if (!isInEffectMC) {
        host.toContainer = transformationMatrix();
        if (dynamic_cast<const QGameMovieClip*>(outer.get())) {
            host.toContainer = outer->transformationMatrix() * host.toContainer;
            host.neighbour = outer;
            host.container = outer->parent();
        }
    }
    return host;
}

void QMovieClipSkel::makeEffects(const Value& effects)
{
    if (!m_effects)
        m_effects = make<ClipEffects>();
    // Without a parent there is no container to put effects in, so those of this frame are
    // dropped.
    if (parent())
        m_effects->make(effects, effectHost());
}

void QMovieClipSkel::formatProperty(const Ref<QMovieClip>& effect, const Value& parameters)
{
    if (!m_effects)
        m_effects = make<ClipEffects>();
    m_effects->place(effect, parameters, effectHost());
}

// Facing

void QMovieClipSkel::direction(int direction)
{
    m_direction = direction < 0 ? -1 : 1;
    // Applies the present scale again, so that its sign follows the new direction at once.
    scaleX(scaleX());
}

// The sign passed in is ignored: with direction 1 a scale of -2 becomes 2, with direction -1 a
// scale of 2 becomes -2.
void QMovieClipSkel::scaleX(double scale) { QSkeletonAnimation::scaleX(std::abs(scale) * m_direction); }
