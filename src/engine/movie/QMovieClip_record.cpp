// What a clip plays: a record of a library and its frames. A library that a worker holds gives them only when asked.

#include "display/stage.h"
#include "engine/assets/QAssetManager.h"
#include "engine/base/Util.h"
#include "engine/base/tell.h"
#include "engine/movie/ClipEffects.h"
#include "engine/movie/ExecQScript.h"
#include "engine/movie/QMovieClip.h"
#include "shell/Config.h"

// Gives a clip its record, at once if the library holds it, otherwise once a worker has answered.
// A record marked init counts as absent. setMovieObject sets library and name first, then goes on
// to start, fetchRecord or stayEmpty; a late answer is stored in the library and passes through
// the same start. Changing the record stops the clip, replaces its state and sets it playing again
// if it was and no outer clip drives it. The content of single frames is fetched and stored in a
// similar way.
static Value recordOf(const Value& library, const Text& name)
{
    const Value record = library["mcObjs"][name];
    return record["init"] ? Value() : record;
}

void QMovieClip::setMovieObject(
    const Value& libraryOrName, const Text& mcName, double scale_, bool delayInit, const Value& set_libScale)
{
    const Value library = QAssetManager::libraryOf(libraryOrName);
    if (library.isAbsent())
        return;
    libObj = library;
    m_name = mcName ? mcName : Text("root");
    // An empty record tells the answer in fetchRecord that the clip has been given nothing else
    // meanwhile.
    mcObj = {};
    if (const Value record = recordOf(library, m_name); !record.isAbsent())
        start(record, scale_, set_libScale, delayInit);
    else if (isHeldByWorker())
        fetchRecord(scale_, set_libScale, delayInit);
    else
        stayEmpty();
}

void QMovieClip::stayEmpty()
{
    if (const auto* skeletons = libObj["aliasObj"].as<Map>(); skeletons && m_name == "root")
        m_name = skeletons->keyAt(0).text();
    // The flag falls before the event, so listeners already find the wait over.
    if (std::exchange(isGetWorkering, false)) // Whoever waits for the frames goes on.
        dispatchEventWith(EVENT_MC_FRAME_GET_WORKER_FIN);
}

bool QMovieClip::isHeldByWorker() const { return !libObj["tid"].isAbsent() && !Util::mainToWorker.isAbsent(); }

void QMovieClip::fetchRecord(double scale, const Value& libraryScale, bool isLater)
{
    // Set before asking, since an outer clip reads it in showLayers right after making this one,
    // and then holds its further layers back.
    isGetWorkering = true;
    const auto take = [=, this, library = libObj, name = m_name](const Value& sent) {
        if (libObj != library || m_name != name || !mcObj.isAbsent())
            return; // Somebody has given the clip something else to play.
        if (!library["mcObjs"].as<Map>())
            library.set("mcObjs", record());
        if (!sent.isAbsent())
            library["mcObjs"].set(name, sent);
        const Value found = recordOf(library, name);
        if (found.isAbsent())
            return stayEmpty();
        // Label and speed are read before start, whose setRecord clears both.
        const Text label = delayGotoLabel;
        const Value speed = delayTimeScale;
        start(found, scale, libraryScale, isLater);
        if (label)
            gotoAndPlayLabel(label);
        if (!speed.isAbsent())
            timeScale(speed.number());
    };
    Util::getWorkerObject(
        record({ { "tid", libObj["tid"] }, { "type", "mcObj" }, { "mcName", m_name } }), whileAlive(this, take));
}

// Another record may need the clock where the former did without, and has nested clips of its own.
void QMovieClip::playAnew(const std::function<void()>& change)
{
    const bool plays = m_isPlaying;
    stopMovieClip();
    change();
    const auto* outer = dynamic_cast<const QMovieClip*>(parent().get());
    // An outer clip that drives this one steps it itself, and a clock of its own would advance it
    // a second time.
    if (plays && !(outer && outer->drives(*this)))
        playMovieClip();
}

void QMovieClip::start(const Value& record, double scale, const Value& libraryScale, bool isLater)
{
    playAnew([&] {
        setRecord(record);
        m_isNew = true;
        const bool fitsStage = !libraryScale.isNumber() || std::isnan(libraryScale.number());
        const double screenHeight = record["screenH"].number();
        // A given number that is not NaN wins. Next comes the stage's height over the record's, so
        // 1080 and 720 give 1.5. Without a positive screenH or a stage it is 1.
        libScale = !fitsStage                    ? libraryScale.number()
            : screenHeight > 0 && Config::NowGpu ? Config::NowGpu->stage->stageHeight / screenHeight
                                                 : 1;
        m_direction = 1;
        currFrame = -1;
        beginFrame = 0;
        endFrame = -1;
        isLoop = true;
        currArea = nullptr;
        parentPlayTime = 0;
        this->scale(scale);
        forgetMatrix();
        if (!isLater)
            advanceTime(0);
    });
}

void QMovieClip::setRecord(const Value& record)
{
    mcObj = record;
    expandClip(mcObj);
    for (const auto& [area, clip] : std::exchange(m_areaClips, {}))
        if (clip)
            clip->removeFromParent(true);
    forgetLayers();
    m_totalFrame = mcObj["totalFrame"].integer();
    m_timeScale = pTimeScale = realTimeScale = 1;
    frameTime = mcObj["frameTime"].integer();
    m_isWaiting = isGetWorkering = false;
    // A nested clip of the former record may still report. With m_awaited null, onNestedReady lets
    // that pass without effect.
    m_awaited = nullptr;
    delayGotoLabel = nullptr;
    delayTimeScale = {};
}

// Unlike start, this leaves the current frame, the range, the loop and the scale as they are,
// while the time scales and layer entries start afresh. If the library has no such record nothing
// changes, and no worker is asked.
void QMovieClip::setSameMovieObject(const Value& libraryOrName)
{
    const Value library = QAssetManager::libraryOf(libraryOrName), record = recordOf(library, m_name);
    if (record.isAbsent())
        return;
    playAnew([&] {
        libObj = library;
        setRecord(record);
        parentPlayTime = 0;
        advanceTime(0);
    });
}

void QMovieClip::setDisplayLinkName(const Text& name, const Value& library)
{
    // Has to precede setMovieObject, which changes m_name.
    keepSourceLink(m_name);
    if (name != m_name || QAssetManager::libraryOf(library) != libObj)
        setMovieObject(library, name);
}

// Frames

void QMovieClip::withFrame(int frame, const std::function<void(const Value& content)>& use)
{
    // Content at hand is passed on before this returns, otherwise once the worker has answered.
    // Without a record or a worker use is never called, so a caller can't count on it.
    if (const Value content = mcObj["frameLayer"][frame]; !content.isAbsent())
        return use(content);
    if (mcObj.isAbsent() || !isHeldByWorker())
        return;
    // The answer goes into the record that was asked for, even if the clip has another by then. If
    // nothing was sent, use still runs, with whatever the record holds for the frame.
    const auto take = [use, frame, clip = mcObj](const Value& sent) {
        if (!clip["frameLayer"].as<Map>())
            clip.set("frameLayer", record());
        if (!sent.isAbsent())
            clip["frameLayer"].set(frame, sent);
        use(clip["frameLayer"][frame]);
    };
    Util::getWorkerObject(
        record({ { "tid", libObj["tid"] }, { "type", "frameContent" }, { "mcName", m_name }, { "currFrame", frame } }),
        whileAlive(this, take));
}

static void tellWith(const Function& callback, const Value& first, const Ref<List>& more)
{
    std::vector<Value> all{ first };
    // If the list holds a and b, the callback gets first, a and b in this order. A null list adds
    // nothing.
    if (more)
        all.insert(all.end(), more->items.begin(), more->items.end());
    tell(callback, std::span<const Value>(all));
}

void QMovieClip::getFrameObject(int frame, const Function& callback, const Ref<List>& more)
{
    withFrame(frame, [=](const Value& content) { tellWith(callback, content, more); });
}

void QMovieClip::getFrameMoveObj(int frame, const Function& callback, const Ref<List>& more)
{
    withFrame(frame, [=, this](const Value& content) { tellWith(callback, getScaleMo(content), more); });
}

Value QMovieClip::getFrameMovieObject(const Value& keyframe, int frames) { return frameAfter(keyframe, frames); }
