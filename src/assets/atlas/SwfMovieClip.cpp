#include "assets/atlas/SwfMovieClip.h"

#include "assets/atlas/Swf.h"
#include "display/particle/particle_system.h"
#include "display/stage.h"

#include <numbers>

REFLECT(SwfMovieClip, SwfSprite, FPS_default, TimeFrame, CacheNumBegin, play, stop, gotoAndStop, gotoAndPlay,
    currentFrame, startFrame, endFrame, readonly(totalFrames), readonly(isPlay), readonly(currentLabel),
    readonly(labels), hasLabel, getLabelData, fps, autoUpdate, update, removeChildFromAllFrame, removeChildF,
    replaceInstance, getChildByName_onFrame, _displayObjects, loop, completeFunction, frameFunction, eventFunction);

// A child's place in one frame, read once for all clips: each of them sets it again on each frame.
struct Placement {
    enum class Kind : std::uint8_t { Picture, Nine, Words, Particles };

    explicit Placement(const Value& descriptor);

    Kind kind;
    bool isClip;
    bool isPlain; // Plain: without filter, blend mode and colour.
    int index; // The instance's index in its symbol's pool.
    Text url;
    Map::Lookup pool;
    Text name;
    double x, y, skewX, skewY, scaleX, scaleY, alpha, width, height;
    Text text;
    TextFormat format;
    Value data;
};

Placement::Placement(const Value& descriptor) : url(descriptor["url"].text()), pool(url), data(descriptor)
{
    constexpr double radians = std::numbers::pi / 180;
    const auto number = [&](const char* key) { return descriptor[key].number(); };
    const Value type = descriptor["type"];
    kind = type == "s9"      ? Kind::Nine
        : type == "text"     ? Kind::Words
        : type == "particle" ? Kind::Particles
                             : Kind::Picture;
    isClip = url.startsWith("mc");
    isPlain = descriptor["filter"].isAbsent() && descriptor["blend"].isAbsent() && descriptor["color"].isAbsent();
    index = descriptor["index"].integer();
    name = descriptor["name"].text();
    x = number("x");
    y = number("y");
    skewX = number("skewx") * radians;
    skewY = number("skewy") * radians;
    scaleX = number("sx");
    scaleY = number("sy");
    alpha = number("alpha");
    width = number("w");
    height = number("h");
    if (kind != Kind::Words)
        return;
    text = descriptor["text"].text();
    const Value align = descriptor["align"];
    format.font = descriptor["font"].text();
    format.size = number("size");
    format.color = toUint32(number("color"));
    format.align = align == "left" ? TextFormat::Align::Left
        : align == "right"         ? TextFormat::Align::Right
                                   : TextFormat::Align::Center;
    format.italic = static_cast<bool>(descriptor["italic"]);
    format.bold = static_cast<bool>(descriptor["bold"]);
}

struct SwfMovieClip::Frame {
    const Object* source = nullptr; // The list that it was read from, for someone may replace it.
    std::vector<Placement> placements;
};

struct SwfMovieClip::Frames {
    static std::shared_ptr<Frames> of(const Ref<List>& source)
    {
        std::weak_ptr<Frames>& known = all[source.get()];
        if (const std::shared_ptr<Frames> frames = known.lock())
            return frames;
        const auto frames = std::make_shared<Frames>();
        frames->source = source;
        known = frames;
        return frames;
    }
    ~Frames() { all.erase(source.get()); }

    Ref<List> source;
    std::vector<Frame> frames;

private:
    static inline std::unordered_map<const List*, std::weak_ptr<Frames>> all;
};

void SwfMovieClip::construct(
    const Value& frames, const Value& labels, const Value& pools, const Ref<Swf>& owner, const Value& frameEvents)
{
    SwfSprite::construct();
    if (TimeFrame <= 0)
        TimeFrame = 1000.0 / FPS_default;
    _frames = frames.as<List>() ? frames.as<List>() : list().get();
    m_frames = Frames::of(_frames);
    _labels = labels;
    _displayObjects = pools;
    _ownerSwf = owner;
    _frameEvents = frameEvents;
    if (const auto* all = pools.as<Map>())
        for (const auto& [link, instances] : *all)
            numMC += link.view().starts_with("mc");
    _endFrame = std::max(totalFrames() - 1, 0);
    fps(FPS_default);
    currentFrame(0);
    play();
}

void SwfMovieClip::dispose()
{
    const Ref<SwfMovieClip> kept = this;
    dicRemoved.clear();
    m_shown.clear();
    frameFunction = eventFunction = completeFunction = nullptr;
    _isPlay = false;
    if (_ownerSwf && _ownerSwf->swfUpdateManager())
        _ownerSwf->swfUpdateManager()->removeSwfAnimation(this);
    _ownerSwf = nullptr;
    const Value pools = std::exchange(_displayObjects, {});
    if (const auto* all = pools.as<Map>())
        for (const auto& [link, instances] : *all)
            for (const Value instance : *instances.to<List*>())
                if (const auto object = instance.to<Ref<DisplayObject>>()) {
                    object->removeFromParent();
                    object->dispose();
                }
    SwfSprite::dispose();
}

void SwfMovieClip::fps(int fps)
{
    _fps = fps;
    NeedTime = 1000.0 / fps;
}

void SwfMovieClip::autoUpdate(bool updates)
{
    _autoUpdate = updates;
    if (_ownerSwf && _ownerSwf->swfUpdateManager())
        updates ? _ownerSwf->swfUpdateManager()->addSwfAnimation(this)
                : _ownerSwf->swfUpdateManager()->removeSwfAnimation(this);
}

Ref<List> SwfMovieClip::labels()
{
    if (!_labelStrings) {
        _labelStrings = list();
        if (const auto* all = _labels.as<List>())
            for (const Value label : *all)
                _labelStrings->add(label[0]);
    }
    return _labelStrings;
}

Value SwfMovieClip::getLabelData(const Text& label) const
{
    if (const auto* all = _labels.as<List>())
        for (const Value one : *all)
            if (one[0] == label)
                return one;
    return nullptr;
}

const SwfMovieClip::Frame* SwfMovieClip::frameAt(int number) const
{
    const auto* source = _frames ? _frames->at(number).as<List>() : nullptr;
    if (!source)
        return nullptr;
    if (m_frames->frames.size() <= std::size_t(number))
        m_frames->frames.resize(_frames->items.size());
    Frame& frame = m_frames->frames[number];
    if (frame.source != source) {
        frame.source = source;
        frame.placements.clear();
        for (const Value& descriptor : source->items)
            if (!descriptor.as<List>())
                frame.placements.emplace_back(descriptor);
    }
    return &frame;
}

// The instance that a frame places, made when it is first needed. Null for what can't or must not be shown.
// `former` stood in the same place of the frame before, where it mostly still is.
Ref<DisplayObject> SwfMovieClip::childFor(const Placement& placement, DisplayObject* former)
{
    if (!removedName.empty()
        && (std::ranges::find(removedName, placement.name) != removedName.end()
            || std::ranges::find(removedName, placement.url) != removedName.end()))
        return nullptr;
    const auto* pools = _displayObjects.as<Map>();
    if (!pools)
        return _ownerSwf->createDisplayObject(placement.url);
    auto* pool = pools->get(placement.pool).as<List>();
    if (!pool)
        return nullptr;
    Object* const instance = pool->at(placement.index).object();
    auto* child = instance == former ? former : dynamic_cast<DisplayObject*>(instance);
    const auto* clip = placement.isClip ? dynamic_cast<const SwfMovieClip*>(child) : nullptr;
    if (!child || (clip && !clip->_ownerSwf)) { // A nested clip ends when it was out of sight for long.
        const Ref<DisplayObject> made = _ownerSwf->createDisplayObject(placement.url);
        pool->put(placement.index, made);
        child = made.get();
    }
    return std::ranges::find(dicRemoved, child) == dicRemoved.end() ? child : nullptr;
}

static bool placeText(SwfTextfield& field, const Placement& placement)
{
    if (field.isCleared)
        return false;
    if (field.width() != placement.width)
        field.width(placement.width);
    if (field.height() != placement.height)
        field.height(placement.height);
    field.format(placement.format);
    if (!placement.text.isEmpty() && placement.text != "\r" && !field.changed)
        field.text(placement.text);
    return true;
}

void SwfMovieClip::show(const Frame* frame)
{
    if (!frame || !_ownerSwf)
        return;
    if (_displayObjects.isAbsent())
        clearChild(true);
    m_next.clear();
    for (const Placement& placement : frame->placements) {
        const std::size_t place = m_next.size();
        const Ref<DisplayObject> child = childFor(placement, place < m_shown.size() ? m_shown[place].get() : nullptr);
        if (!child)
            continue;
        auto* field = placement.kind == Placement::Kind::Words ? dynamic_cast<SwfTextfield*>(child.get()) : nullptr;
        if (field && !placeText(*field, placement))
            continue;
        child->name = placement.name;
        child->alpha(placement.alpha);
        child->skewX(placement.skewX);
        child->skewY(placement.skewY);
        m_next.push_back(child);
        if (placement.kind == Placement::Kind::Particles) {
            if (auto* particles = dynamic_cast<ParticleSystem*>(child.get())) {
                particles->emitterX = placement.x;
                particles->emitterY = placement.y;
            }
            continue;
        }
        if (!placement.isPlain || child->filter() || child->blendMode() != "normal")
            Swf::onCheckDataForFilterAndColor(child, placement.data);
        child->x(placement.x);
        child->y(placement.y);
        if (placement.kind == Placement::Kind::Nine) {
            child->width(placement.width);
            child->height(placement.height);
        } else if (placement.kind == Placement::Kind::Picture) {
            child->scaleX(placement.scaleX);
            child->scaleY(placement.scaleY);
        }
    }
    setChildren(m_next);
    m_shown.swap(m_next);
    if (!eventFunction)
        return;
    if (const Value event = _frameEvents[_currentFrame]; !event.isAbsent())
        eventFunction(event);
}

void SwfMovieClip::currentFrame(int frame)
{
    const Ref<SwfMovieClip> kept = this;
    _currentFrame = frame;
    if (frameFunction)
        frameFunction();
    show(frameAt(_currentFrame));
}

void SwfMovieClip::next()
{
    const auto isEnding = [this] { return _currentFrame >= _endFrame && (!loop || _startFrame >= _endFrame); };
    if (!_ownerSwf)
        return;
    if (_currentFrame >= _endFrame) {
        const bool ends = isEnding();
        if (ends)
            stop();
        complete();
        if (ends)
            return;
        _currentFrame = _startFrame;
    } else {
        ++_currentFrame;
    }
    currentFrame(_currentFrame);
    if (isEnding()) {
        stop();
        complete();
    }
}

void SwfMovieClip::complete()
{
    if (const Function function = std::exchange(completeFunction, nullptr))
        function(Ref(this));
    if (hasEventListener(Event::COMPLETE))
        dispatchEventWith(Event::COMPLETE);
}

void SwfMovieClip::update()
{
    if (!_isPlay)
        return;
    const Ref<SwfMovieClip> kept = this;
    pastTime += TimeFrame;
    // The sum of some thirds of a second must reach a whole one.
    for (int due = static_cast<int>(pastTime / NeedTime + 1e-9); due > 0 && _isPlay; --due) {
        pastTime -= NeedTime;
        next();
    }
    countNoStage = stage() ? 0 : countNoStage + 1;
    if (countNoStage > 3 * FPS_default)
        dispose();
}

template <class Action>
void SwfMovieClip::forNested(const Action& action)
{
    const auto* all = numMC > 0 ? _displayObjects.as<Map>() : nullptr;
    if (!all)
        return;
    for (const auto& [link, instances] : *all)
        if (link.view().starts_with("mc"))
            for (const Value instance : *instances.template to<List*>())
                if (const Ref<SwfMovieClip> clip = instance.as<SwfMovieClip>())
                    action(*clip);
}

void SwfMovieClip::play(bool rePlayChildMovie)
{
    if (!_ownerSwf)
        return;
    _isPlay = true;
    if (_currentFrame >= _endFrame)
        _currentFrame = _startFrame;
    if (_autoUpdate && _ownerSwf->swfUpdateManager())
        _ownerSwf->swfUpdateManager()->addSwfAnimation(this);
    forNested([&](SwfMovieClip& clip) {
        if (rePlayChildMovie)
            clip.currentFrame(0);
        clip.play(rePlayChildMovie);
    });
}

void SwfMovieClip::stop(bool stopChild)
{
    _isPlay = false;
    pastTime = 0;
    if (_ownerSwf && _ownerSwf->swfUpdateManager())
        _ownerSwf->swfUpdateManager()->removeSwfAnimation(this);
    forNested([&](SwfMovieClip& clip) { stopChild ? clip.stop(true) : clip.play(); });
}

void SwfMovieClip::goTo(const Value& frame)
{
    const Ref<SwfMovieClip> kept = this;
    if (const double number = frame.number(); frame.isNumber()) {
        if (number == std::trunc(number)) {
            _currentFrame = _startFrame = std::max(frame.integer(), 0);
            _endFrame = std::max(totalFrames() - 1, 0);
        }
    } else if (const Value range = getLabelData(frame.text()); !range.isAbsent()) {
        _currentLabel = frame.text();
        _currentFrame = _startFrame = range[1].integer();
        _endFrame = range[2].integer();
    }
    if (frameFunction)
        frameFunction();
    // A repeated frame, or one beyond the last, looks like the nearest one before it.
    int shown = std::min(_currentFrame, totalFrames() - 1);
    while (shown > 0 && !frameAt(shown))
        --shown;
    show(frameAt(shown));
}

void SwfMovieClip::gotoAndStop(const Value& frame, bool stopChild)
{
    goTo(frame);
    stop(stopChild);
}

void SwfMovieClip::gotoAndPlay(const Value& frame, bool rePlayChildMovie)
{
    goTo(frame);
    play(rePlayChildMovie);
}

void SwfMovieClip::color(unsigned color)
{
    _color = color;
    if (const auto* all = _displayObjects.as<Map>())
        for (const auto& [link, instances] : *all)
            for (const Value instance : *instances.to<List*>())
                if (const auto object = instance.to<Ref<DisplayObject>>())
                    setDisplayColor(*object, color);
}

void SwfMovieClip::removeChildFromAllFrame(const Text& linkOrName) { removedName.push_back(linkOrName); }

void SwfMovieClip::removeChildF(const Value& childOrName, bool dispose)
{
    const Ref<DisplayObject> child
        = childOrName.isText() ? getChildByName(childOrName.text()) : childOrName.to<Ref<DisplayObject>>();
    if (!child)
        return;
    dicRemoved.push_back(child);
    if (child->parent() == this)
        removeChild(child, dispose);
}

void SwfMovieClip::replaceInstance(const Ref<DisplayObject>& former, const Ref<DisplayObject>& now)
{
    const auto* all = _displayObjects.as<Map>();
    if (!all)
        return;
    for (const auto& [link, instances] : *all)
        if (auto* pool = instances.as<List>())
            if (const int index = pool->indexOf(former); index >= 0)
                pool->put(index, now);
    now->scaleX(former->scaleX());
    now->scaleY(former->scaleY());
    now->skewX(former->skewX());
    now->skewY(former->skewY());
    now->alpha(former->alpha());
    former->scaleX(1);
    former->scaleY(1);
    former->alpha(1);
    former->skewX(0);
    former->skewY(0);
}

Ref<DisplayObject> SwfMovieClip::getChildByName_onFrame(const Text& name, int number) const
{
    if (const Frame* frame = frameAt(number); frame && !_displayObjects.isAbsent())
        for (const Placement& placement : frame->placements)
            if (placement.name == name)
                return _displayObjects[Value(placement.url)][placement.index].to<Ref<DisplayObject>>();
    return nullptr;
}

void SwfMovieClip::on缓存重复帧(const Value& repeated)
{
    if (const auto* numbers = repeated.as<Map>())
        for (const auto& [number, ignored] : *numbers)
            if (const int frame = number.integer(); frame >= 0 && frame < totalFrames())
                _frames->put(frame, nullptr);
}
