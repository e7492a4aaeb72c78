// What happens on a frame besides its elements: areas, moves, sounds, effects and scripts.

#include "engine/assets/QAssetManager.h"
#include "engine/base/PlaySound.h"
#include "engine/base/Util.h"
#include "engine/movie/ClipEffects.h"
#include "engine/movie/ExecQScript.h"
#include "engine/movie/QMovieClipSkel.h"
#include "object/serial.h"

// Works through the present frame in a fixed order: move, areas, sounds, effects, script, then the
// remaining events. Each later stage runs only while m_shown still equals the number taken here;
// otherwise the nested call has dealt with the newer frame and the rest of this one is dropped.
void QMovieClip::act()
{
    const int shown = ++m_shown; // A listener may go to another frame, which does all this.
    if (const Value move = getScaleMo(currFrameObj); !move.isAbsent())
        dispatchEventWith(EVENT_MOVE, false, move);
    if (const Value areas = currFrameObj["area"]; !areas.isAbsent() && shown == m_shown) {
        // Set before showAreas, which reads it. A frame without areas leaves the old value
        // standing.
        currArea = areas;
        if (m_isInSkeleton)
            showAreas();
        dispatchEventWith(EVENT_AREA, false, areas);
    }
    if (shown != m_shown || isDispose)
        return;
    playSounds(currFrameObj["soundObj"]);
    // Effects need a container: the clip itself if it holds them, otherwise its parent.
    if (m_holdsEffects || parent())
        makeEffects(currFrameObj["effect"]);
    if (shown == m_shown)
        runScript();
    if (shown == m_shown)
        tellRest();
}

void QMovieClip::runScript()
{
    if (const Value script = mcObj["scriptObj2"][currFrame]; script.isText() && libObj["isTrusted"]) {
        // The runner is made for the first script and reused by the scripts of later frames.
        if (!ecq)
            ecq = make<ExecQScript>(Ref(this));
        ecq->exeScript(script.text(), currFrame);
    }
}

void QMovieClip::tellRest()
{
    const int shown = m_shown;
    // The hook may be unset; then the event is left out along with it.
    if (const Value sounds = mcObj["aroundSound"][currFrame]; !sounds.isAbsent() && Util::addAroundSound) {
        Util::addAroundSound(sounds, Ref(this));
        dispatchEventWith(EVENT_ADD_AROUND_SOUND, false, record({ { "arr", sounds }, { "d", Ref(this) } }));
    }
    if (const Value info = getCurrFrameInfo(); !info.isAbsent() && shown == m_shown)
        dispatchEventWith(EVENT_FRAME_INFO, false, info);
    if (shown == m_shown && hasEventListener(EVENT_ENTER_FRAME))
        dispatchEventWith(EVENT_ENTER_FRAME);
}

// Areas and moves

Value QMovieClip::getScaleMo(const Value& frame) const
{
    const Value move = frame["fmo"];
    if (move.isAbsent())
        return nullptr;
    // Distances follow the clip's real scale, so x 10 at a scale of 0.5 is told as 5. A new record
    // is built, which leaves the frame's own numbers unscaled.
    return record({ { "x", move["x"].number() * realScale() }, { "y", move["y"].number() * realScale() },
        { "moveType", move["moveType"] } });
}

// Without isDG this is the frame's own list. With it, the areas of child clips are gathered
// recursively, the last child first and this clip's own at the end. Each level reads its lists
// backwards, so the order flips on the way up: a child's own areas A, B come back as B, A and
// enter the parent's list as A, B.
Value QMovieClip::getCurrArea(bool isDG) const
{
    const Value own = currFrameObj["area"];
    if (!isDG)
        return own;
    const Ref<List> all = list();
    const auto add = [&](const Value& areas, const Value& clip) {
        if (const auto* records = areas.as<List>())
            for (auto area = records->items.rbegin(); area != records->items.rend(); ++area) {
                // An area from deeper down already names its clip; the test keeps that owner from
                // being overwritten at each level above.
                if (!area->has("qm"))
                    area->set("qm", clip);
                all->add(*area);
            }
    };
    for (auto child = children().rbegin(); child != children().rend(); ++child)
        if (const auto* clip = dynamic_cast<const QMovieClip*>(child->get()))
            add(clip->getCurrArea(true), *child);
    // Copied because add writes "qm" into the records, which would otherwise mark the frame's own
    // data.
    add(deepCopy(own), Ref(const_cast<QMovieClip*>(this)));
    return all->length() > 0 ? Value(all) : Value(nullptr);
}

Value QMovieClip::getCurrAreaObj() const
{
    const auto* areas = getCurrArea().as<List>();
    if (!areas)
        return nullptr;
    const Ref<Map> byID = record();
    // Going backwards lets the first area win where two share an id, as it is set last.
    for (auto area = areas->items.rbegin(); area != areas->items.rend(); ++area)
        byID->set((*area)["id"], *area);
    return byID;
}

// Builds the whole map for each lookup, so a caller with several ids does better to keep the
// result of getCurrAreaObj.
Value QMovieClip::getCurrAreaById(const Text& id) const { return getCurrAreaObj()[id]; }

Value QMovieClip::getCurrPathById(const Value& id) const
{
    // The search runs from the end, so the last of several paths with the same id is found, unlike
    // with areas.
    if (const auto* paths = getCurrPaths().as<List>())
        for (auto path = paths->items.rbegin(); path != paths->items.rend(); ++path)
            if ((*path)["id"] == id)
                return *path;
    return nullptr;
}

// Clips that hang on areas: "skel_NAME" of this library, "lib:LIBRARY_NAME" of another one.
void QMovieClip::showAreas()
{
    // The reference keeps the list alive through the loop, even if currArea is replaced meanwhile.
    const Ref<List> areas = currArea.as<List>();
    if (!areas)
        return;
    for (auto area = areas->items.rbegin(); area != areas->items.rend(); ++area) {
        const std::string_view id = (*area)["id"].view();
        const auto isKnown = [&](const auto& known) { return known.first == *area; };
        if (!(id.starts_with("skel_") || id.starts_with("lib:")) || std::ranges::any_of(m_areaClips, isKnown))
            continue;
        // The last underscore parts library from name, so a library name may contain some itself:
        // "lib:hero_red_walk" gives library "hero_red" and name "walk". Without an underscore,
        // "lib:walk" means "walk" in this library. "skel_arm_left" is cut after its prefix and
        // gives "arm_left".
        const std::size_t cut = id.rfind('_');
        Value library = libObj;
        if (id.starts_with("lib:") && cut != id.npos)
            if (const Value other = QAssetManager::getInstance()->getLibObj(id.substr(4, cut - 4)); !other.isAbsent())
                library = other;
        const Text name = id.starts_with("skel_") ? id.substr(5) : cut != id.npos ? id.substr(cut + 1) : id.substr(4);
        const Ref<DisplayObject> clip = dynamic_cast<DisplayObject*>(Util::newMovieDisplay(library, name).object());
        // Stored even when no clip came out, so a failed area is not tried again each time the
        // areas are shown.
        m_areaClips.emplace_back(*area, clip);
        if (!clip)
            continue;
        clip->name = id;
        if (auto* display = dynamic_cast<IDisplay*>(clip.get()))
            display->img_depth(noLayer);
        if (const Text mode = (*area)["b"].text()) {
            Util::addBlendMode(mode);
            if (BlendMode::named(mode))
                clip->blendMode(mode);
        }
        if (!(*area)["a"].isAbsent())
            clip->alpha((*area)["a"].number());
        const double width = (*area)["w"].number();
        // One factor, taken from the width, serves both axes: an area 50 wide halves a clip 100
        // wide, and its height too. A clip without width keeps its scale, which avoids a division
        // by zero.
        if (clip->width() > 0)
            clip->scale(width / clip->width());
        // Places the clip at the middle of the area's lower edge, with half the width in whole
        // numbers: x 10, y 20, w 51, h 40 give 35 and 60.
        clip->x((*area)["x"].number() + ((*area)["w"].integer() >> 1));
        clip->y((*area)["y"].number() + (*area)["h"].number());
        addChild(clip);
        if (auto* movie = dynamic_cast<IMovieDisplay*>(clip.get()); movie && m_isPlaying)
            movie->play();
    }
}

// Takes away the clips of this id and forgets their areas, including those that gave no clip, so
// that showAreas tries them again if currArea still lists them. Without a match nothing is
// rebuilt.
void QMovieClip::flushAreaMovieClip(const Text& id)
{
    const std::size_t count = m_areaClips.size();
    std::erase_if(m_areaClips, [&](const auto& known) {
        const bool isMeant = known.first["id"] == id;
        if (isMeant && known.second)
            known.second->removeFromParent(true);
        return isMeant;
    });
    if (m_areaClips.size() != count)
        showAreas();
}

// Sounds

void QMovieClip::playSounds(const Value& sounds)
{
    const auto* all = sounds.as<List>();
    if (!all)
        return;
    for (auto sound = all->items.rbegin(); sound != all->items.rend(); ++sound) {
        const Value& entry = *sound;
        if (entry.has("p"))
            continue;
        const Value library
            = entry["fileName"].isAbsent() ? libObj : QAssetManager::getInstance()->getLibObj(entry["fileName"].text());
        // An absent time becomes PlaySound::none, which keeps it apart from a time given as 0.
        const auto time
            = [&](const char* key) { return entry[key].isAbsent() ? PlaySound::none : entry[key].number(); };
        PlaySound::play(library["sObj"][entry["libName"]].as<Bytes>(), 0, entry["type"].integer(),
            entry["v"].isAbsent() ? 1 : entry["v"].number(), entry["tg"].text(), time("st"), time("et"), time("eIn"),
            time("eOut"));
    }
}

// Effects

EffectHost QMovieClip::effectHost() const
{
    const Ref<QMovieClip> self = const_cast<QMovieClip*>(this);
    // A clip that holds its effects is itself the container, so there is no neighbour and no
    // matrix to pass. Otherwise the parent is the container, and the clip's matrix carries
    // positions into it.
    if (m_holdsEffects)
        return { self, libObj, m_timeScale, m_direction, m_isInSkeleton, m_setsBlendMode, self, nullptr, {}, false };
    return { self, libObj, m_timeScale, m_direction, m_isInSkeleton, m_setsBlendMode, parent(), self,
        transformationMatrix(), true };
}

void QMovieClip::makeEffects(const Value& effects)
{
    // Tested before m_effects is made, so clips whose frames have no effects do not get one.
    if (effects.isAbsent())
        return;
    if (!m_effects)
        m_effects = make<ClipEffects>();
    m_effects->make(effects, effectHost());
}

void QMovieClip::formatProperty(const Ref<QMovieClip>& effect, const Value& parameters)
{
    // An effect may be placed before a frame has made any, so the helper is created here as well.
    if (!m_effects)
        m_effects = make<ClipEffects>();
    m_effects->place(effect, parameters, effectHost());
}
