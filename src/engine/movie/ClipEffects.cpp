/*
 * Turns the effect descriptions of a frame into playing clips and clears them away again. A
 * description is first completed with usual values; then it is handed to a listener as an event,
 * refused because of an earlier effect, or made into a clip that is placed, started and put into a
 * container or handed over for a floor. Tables of lasting effects, pauses, names and followers
 * decide what happens when the same description comes round again. The end of a label empties all
 * of these but the names, while effects that play once see to their own end.
 */
#include "engine/movie/ClipEffects.h"

#include "display/blend_mode.h"
#include "engine/assets/QAssetManager.h"
#include "engine/base/QSetTimeout.h"
#include "engine/movie/QMovieClipSkel.h"
#include "shell/warn.h"

REFLECT(ClipEffects, Object);

template <class T>
static auto entryOf(std::vector<std::pair<Value, T>>& table, const Value& parameters)
{
    return std::ranges::find_if(table, [&](const auto& entry) { return entry.first == parameters; });
}

void ClipEffects::make(const Value& effects, const EffectHost& host)
{
    // Without a list nothing is made. The try block lies inside the loop, so an effect that fails
    // costs a warning and the rest are still made.
    const Ref<List> all = effects.as<List>();
    for (int index = all ? all->length() : 0; index-- > 0;)
        try {
            makeOne(all->at(index), host);
        } catch (const std::runtime_error& error) {
            warn({ error.what() });
        }
}

static bool isOnFloor(const Value& parameters, const EffectHost& host)
{
    return host.isOutside && parameters["isFloor"];
}

void ClipEffects::makeOne(const Value& effect, const EffectHost& host)
{
    const Value library = effect["libName"].isAbsent()
        ? host.library
        : QAssetManager::getInstance()->getLibObj(effect["libName"].text());
    const Value parameters = effect["p"];
    if (library.isAbsent() || !parameters.as<Map>())
        return;
    // The usual values are written into the map itself, so the later steps, and a listener that
    // gets it as `cfo`, can read these five unchecked. If only `x` is given, `s` and `alpha`
    // become 1, `y` and `r` 0.
    for (const auto& [key, usual] : std::initializer_list<std::pair<const char*, double>>{
             { "s", 1 }, { "x", 0 }, { "y", 0 }, { "r", 0 }, { "alpha", 1 } })
        if (parameters.get(key).isAbsent())
            parameters.set(key, usual);
    // These leave before begins is asked, so neither `fl` nor `reCreateTime` holds the event back.
    if (parameters.has("px") || parameters.has("py") || parameters["hit"] == true)
        return host.display->dispatchEventWith(QMovieClip::EVENT_MC_PROP, false,
            record({ { "libObj", library }, { "cfo", parameters }, { "e_o", effect } }));
    if (begins(parameters, host))
        show(effect, library, host);
}

bool ClipEffects::begins(const Value& parameters, const EffectHost& host)
{
    // The refusals come first and the time is noted last, so a refused effect leaves its pause as
    // it was. With a `reCreateTime` of 500 and an effect made at 1000, a call at 1400 is refused,
    // as 400 is below 500, and one at 1500 gets through.
    if (parameters["fl"] && entryOf(m_lasting, parameters) != m_lasting.end())
        return false;
    const double pause = parameters["reCreateTime"].number();
    const double now = pause > 0 ? engineTime() : 0;
    if (const auto former = entryOf(m_times, parameters);
        pause > 0 && former != m_times.end() && now - former->second < pause)
        return false;
    // A named clip that still has a parent is moved instead of made anew. Without a parent it is
    // no longer shown, so its name is freed and the effect is made again.
    if (const auto known = m_named.find(parameters["cName"].text().string()); known != m_named.end()) {
        const Ref<QMovieClip> clip = known->second;
        if (clip->parent()) {
            place(clip, parameters, host);
            return false;
        }
        m_named.erase(known);
    }
    // An effect for the floor is handed to a listener and needs no container. Any other must stop
    // here, because show uses the container unchecked.
    if (!host.container && !isOnFloor(parameters, host))
        return false;
    if (pause > 0) { // The pause begins when an effect is made. Putting it elsewhere does not count.
        std::erase_if(m_times, [&](const auto& former) { return former.first == parameters; });
        m_times.emplace_back(parameters, now);
    }
    return true;
}

void ClipEffects::show(const Value& effect, const Value& library, const EffectHost& host)
{
    const Value parameters = effect["p"];
    const Text name = effect["mcName"].text();
    const DisplayObject* outer = host.isOutside ? host.container.get() : host.display.get();
    const Ref<QMovieClip> clip = QMovieClip::makeInside(outer, library, name, [&] {
        return ::make<QMovieClip>(
            library, name, parameters["s"].number(), false, host.isInSkeleton, host.setsBlendMode);
    });
    clip->img_depth(IDisplay::noLayer);
    clip->timeScale(host.timeScale);
    place(clip, parameters, host);
    // Only the lower 24 bits count: 0xFF112233 becomes 0x112233.
    if (!parameters["color"].isAbsent())
        clip->color(static_cast<unsigned>(parameters["color"].integer()) & 0xFFFFFF);
    if (!parameters["fl"]) {
        playOnce(clip);
    } else {
        // While the entry is in this table, begins refuses the same parameters. Only endLabel
        // takes it out.
        m_lasting.emplace_back(parameters, clip);
        if (clip->getIsExistLabel("开始") || clip->getIsExistLabel("循环"))
            clip->gotoAndPlayLabel(clip->getIsExistLabel("开始") ? "开始" : "循环");
        else
            clip->play();
    }
    // With `isBack` the effect takes the index of the neighbour and so lies right behind it: if
    // the neighbour was at 3, the effect is now at 3 and the neighbour at 4.
    if (isOnFloor(parameters, host))
        host.display->dispatchEventWith(QMovieClip::EVENT_ADD_EFFECT_FLOOR, false, clip);
    else if (host.neighbour && parameters["isBack"])
        host.container->addChildAt(clip, host.container->getChildIndex(host.neighbour));
    else
        host.container->addChild(clip);
    host.display->dispatchEventWith(QMovieClip::EVENT_ADD_MOVIE_CLIP, false, clip);
}

// What moves in a clip of a single frame.
static void findMoving(const Container& still, std::vector<DisplayObject*>& moving)
{
    // A child that moves is not searched further, since its own end is enough. A clip of one frame
    // is searched like any other container.
    for (const Ref<DisplayObject>& child : still.children())
        if (const auto* clip = dynamic_cast<const QMovieClip*>(child.get());
            (clip && clip->totalFrame() > 1) || dynamic_cast<const QMovieClipSkel*>(child.get()))
            moving.push_back(child.get());
        else if (const auto* container = dynamic_cast<const Container*>(child.get()))
            findMoving(*container, moving);
}

// A clip of a single frame ends with the last thing that moves in it.
void ClipEffects::playOnce(const Ref<QMovieClip>& effect)
{
    // The listeners share this list. Each strikes out its own entry, and the one that empties the
    // list ends the effect.
    const auto ending = std::make_shared<std::vector<DisplayObject*>>();
    if (effect->totalFrame() <= 1)
        findMoving(*effect, *ending);
    if (ending->empty() && effect->totalFrame() <= 1 && effect->isInPDP()) {
        constexpr double sparks = 3000; // Emitters tell no end.
        QSetTimeout::getInstance()->setTimeout(whileAlive(this, [this, effect] { end(effect); }), sparks, {});
        return effect->play();
    }
    effect->isAutoStop = !ending->empty();
    // A clip of several frames, or one in which nothing moves, waits for its own last frame.
    if (ending->empty())
        ending->push_back(effect.get());
    // The listeners are added before play, so that no end is missed. With two moving children the
    // first end leaves one entry and the second ends the effect; if the first child completes
    // again in between, it erases nothing and does not count.
    for (DisplayObject* const one : std::vector(*ending))
        one->addEventListener(
            QMovieClip::EVENT_FRAME_COMPLETE, whileAlive(this, [this, ending, one, effect = effect.get()] {
                if (std::erase(*ending, one) > 0 && ending->empty())
                    end(effect);
            }));
    effect->play();
}

void ClipEffects::place(const Ref<QMovieClip>& effect, const Value& parameters, const EffectHost& host)
{
    const auto number = [&](const char* key) { return parameters.get(key).number(); };
    if (!parameters["a"].isAbsent()) {
        effect->transformationMatrix({ number("a"), number("b"), number("c"), number("d"), number("x"), number("y") });
    } else {
        // A named effect can come here again with the matrix of its last place, so that is wiped
        // before the single values are set.
        effect->transformationMatrix({});
        effect->x(number("x"));
        effect->y(number("y"));
        effect->rotation(number("r"));
        effect->scale(number("s"));
    }
    effect->alpha(number("alpha"));
    if (!parameters["cName"].isAbsent())
        m_named[parameters["cName"].text().string()] = effect;
    if (const Text mode = parameters["blendMode"].text(); BlendMode::named(mode))
        effect->blendMode(mode);
    // Up to here the place is in the display's own coordinates. If toContainer only shifts by 100,
    // an `x` of 10 becomes 110 in the container.
    if (host.isOutside)
        effect->transformationMatrix(host.toContainer * effect->transformationMatrix());
    if (!parameters["isFollow"])
        return;
    effect->direction(host.direction);
    // The offset stays in the display's own coordinates, as follow converts it anew at each move.
    // An effect is entered only once, however often it is placed.
    if (std::ranges::find(m_followers, effect, &std::pair<Ref<QMovieClip>, Point>::first) == m_followers.end())
        m_followers.emplace_back(effect, Point{ number("x"), number("y") });
}

void ClipEffects::follow(const DisplayObject& display)
{
    // Those without a parent must go first, because the loop asks the parent to convert the point.
    // Only the position follows; rotation and scale stay as they were placed.
    std::erase_if(m_followers, [](const auto& follower) { return !follower.first->parent(); });
    for (const auto& [effect, offset] : std::vector(m_followers)) {
        const Point place = effect->parent()->globalToLocal(display.localToGlobal(offset));
        effect->x(place.x);
        effect->y(place.y);
    }
}

void ClipEffects::end(const Ref<QMovieClip>& effect)
{
    // The tables must let go of the effect before it is disposed of, or follow and begins would
    // still find it. m_lasting needs no such step, since endLabel has already emptied it.
    std::erase_if(m_followers, [&](const auto& follower) { return follower.first == effect; });
    std::erase_if(m_named, [&](const auto& named) { return named.second == effect; });
    effect->dispose();
}

void ClipEffects::endLabel()
{
    // With the times gone, a pause does not reach into the next label.
    m_followers.clear();
    m_times.clear();
    // The table is emptied before the first effect ends, so the loop runs over a list of its own.
    for (const auto& [parameters, effect] : std::exchange(m_lasting, {})) {
        if (!effect->getIsExistLabel("结束")) {
            end(effect);
            continue;
        }
        effect->addEventListener(
            QMovieClip::EVENT_FRAME_COMPLETE, Function([effect = effect.get()] { effect->dispose(); }));
        effect->gotoAndPlayLabel("结束");
    }
}
