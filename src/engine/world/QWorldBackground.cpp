#include "engine/world/QWorldBackground.h"

#include "display/stage.h"
#include "engine/base/Util.h"
#include "engine/movie/LargeImage.h"
#include "engine/movie/QDisplacementMapFilter.h"
#include "engine/movie/QMovieClip.h"
#include "engine/movie/QPDParticleSystem.h"
#include "engine/world/QWorld.h"
#include "object/random.h"
#include "shell/Config.h"
#include "shell/warn.h"

REFLECT(QWorldBackground, Sprite, shakeY, resize, updateCameraX, updateX, updateYScale, updateY, getMoveWidth,
    setMoveWidth, getMoveHeight, setMoveHeight, max_width, moveXScale, moveYScale, isFloorMax, loopH, loopSp, xp, yp,
    stop, play, isLoop, readonly(areaObject), scriptName, op);

QWorldBackground::QWorldBackground() = default;
QWorldBackground::~QWorldBackground() = default;

static bool isTiled(const Text& name) { return name.contains("横向平铺"); }

void QWorldBackground::construct(const Value& library, const Value& entry, const Ref<QWorld>& world)
{
    m_world = world;
    m_library = library;
    m_record = entry[0];
    m_link = m_record["libName"].text();
    name = m_record["mcName"].text();
    op = m_record["op"];
    touchable(false);
    try {
        showContent();
        place();
    } catch (const Error& error) { // The others still show.
        warn({ name, error.what() });
    }
    readScript(world->mcObj["displayScript"][0]);
    if (m_isStill)
        stop();
}

void QWorldBackground::dispose()
{
    const Ref<QWorldBackground> kept = this;
    if (Config::NowGpu)
        Config::NowGpu->clock->remove(this);
    if (m_water)
        std::exchange(m_water, nullptr)->dispose();
    m_areas.dispose();
    m_content = nullptr;
    m_strip = nullptr;
    loopSp = nullptr;
    m_world = nullptr;
    Sprite::dispose();
    retire();
}

// What it shows

void QWorldBackground::showContent()
{
    if (name.contains("粒子_") && !name.contains("擦除光")) {
        m_content = make<QPDParticleSystem>(m_library, name);
        m_isStill = false;
    } else if (Util::getTextureArrByName(m_library, m_link)->length() > 0) {
        m_content = picture();
    } else if (!m_library["mcObjs"][m_link].isAbsent()) {
        const Ref<QMovieClip> clip = make<QMovieClip>(m_library, m_link, 1, false, true);
        m_content = clip;
        addChild(m_content);
        return showClip(clip);
    }
    if (m_content)
        addChild(m_content);
}

Ref<DisplayObject> QWorldBackground::picture() const
{
    const Ref<LargeImage> image = make<LargeImage>(m_library, m_link, m_record["al"].isAbsent());
    if (const double scale = m_library["imgScale"][m_link].number(); scale > 0 && !isTiled(name))
        for (const Ref<DisplayObject>& child : image->children()) {
            auto& piece = dynamic_cast<Image&>(*child);
            const Ref<Texture> whole = piece.texture();
            piece.texture(whole->part({ 0, 0, whole->width(), whole->height() }, nullptr, false, scale));
            piece.readjustSize();
        }
    return image;
}

void QWorldBackground::showClip(const Ref<QMovieClip>& clip)
{
    clip->addEventListener(QMovieClip::EVENT_MC_NAME, bind<&QWorldBackground::onNamed>(this));
    m_world->checkLightShadow(clip);
    const bool hasMoving = m_areas.read(*m_world, clip);
    clip->flushMCNameListener();
    if (name.contains("flatten_")) {
        clip->name = name;
        m_world->addBackageFlatten(clip);
        return clip->flatten();
    }
    const bool moves = clip->isInPDP() || clip->flattenIsMovie();
    if (moves)
        clip->play();
    m_isStill = !moves && !hasMoving;
}

// An element with a name has come to the clip, or to one in it.
void QWorldBackground::onNamed(const Ref<Event>& event)
{
    const Ref<QWorld> world = m_world;
    const Ref<DisplayObject> display = event->data.to<Ref<DisplayObject>>();
    const Ref<QMovieClip> clip = dynamic_cast<QMovieClip*>(display.get());
    const auto isNamed = [&](const char* part) { return display->name.contains(part); };
    world->addDisplayName(display);
    if (clip && isNamed("randomFrame"))
        return clip->gotoAndPlay(static_cast<int>(Random::next() * clip->totalFrame()));
    if (clip && isNamed("flatten_")) {
        clip->flatten();
        return world->addBackageFlatten(clip);
    }
    if (!isNamed("擦除光") || isNamed("灯_") || isNamed("灯光_") || isNamed("光源_"))
        return;
    display->visible(false); // It is seen only as a hole in the dark.
    if (const Ref<Container> parent = display->parent()) {
        world->addLight(display, parent);
        parent->removeChild(display);
        if (clip)
            clip->play();
    }
}

void QWorldBackground::place()
{
    const auto number
        = [&](const char* key, double usual) { return m_record[key].isAbsent() ? usual : m_record[key].number(); };
    const Value given = m_record["matrix"];
    const Matrix matrix = given.isAbsent()
        ? Matrix{ number("a", 1), number("b", 0), number("c", 0), number("d", 1), number("x", 0), number("y", 0) }
        : Matrix::fromValue(given);
    DisplayObject& placed = m_content ? *m_content : *this;
    if (dynamic_cast<QPDParticleSystem*>(&placed)) {
        placed.x(matrix.tx);
        placed.y(matrix.ty);
    } else {
        placed.transformationMatrix(matrix);
        placed.pivotX(-number("cx", 0));
        placed.pivotY(-number("cy", 0));
    }
    alpha(number("al", 1));
    if (const Text mode = m_record["blendMode"].text(); BlendMode::named(mode))
        blendMode(mode);
    const Value looks = m_world->mcObj["dObj"][0];
    if (!op.isAbsent())
        QMovieClip::overrideLook(*this, looks.isAbsent() ? op : looks[name]);
}

std::vector<Ref<QMovieClip>> QWorldBackground::clips() const
{
    std::vector<Ref<QMovieClip>> all;
    const Container& holder = m_strip ? *m_strip : static_cast<const Container&>(*this);
    for (const Ref<DisplayObject>& child : holder.children())
        if (auto* clip = dynamic_cast<QMovieClip*>(child.get()))
            all.emplace_back(clip);
    return all;
}

void QWorldBackground::color(unsigned color)
{
    m_color = color;
    for (const Ref<DisplayObject>& child : children())
        child->color(color);
}

void QWorldBackground::stop()
{
    for (const Ref<QMovieClip>& clip : clips())
        clip->stop();
}

void QWorldBackground::play()
{
    for (const Ref<QMovieClip>& clip : clips())
        clip->play();
}

bool QWorldBackground::isLoop() const
{
    return std::ranges::any_of(clips(), [](const Ref<QMovieClip>& clip) { return clip->isLoop; });
}

void QWorldBackground::isLoop(bool isLoop)
{
    for (const Ref<QMovieClip>& clip : clips())
        if (clip->isMovie())
            clip->isLoop = isLoop;
}

// What the scene wants of it

void QWorldBackground::readScript(const Value& script)
{
    scriptName = (name ? name : Text("")) + "_" + m_link.view();
    const Value own = script[scriptName];
    const auto number = [&](const char* key) { return own[key].isAbsent() ? 0 : own[key].number(); };
    isFloorMax = static_cast<bool>(own["isFloorMax"]);
    m_sinks = number("som");
    loopH = number("loopH");
    xp = number("xp");
    yp = number("yp");
    const double width = m_content ? m_content->width() + m_content->x() : 0;
    m_moveWidth = own["drw"].isAbsent() ? width : own["drw"].number();
    if (own.has("xp") || own.has("yp"))
        moveByItself();
    m_isStill = m_isStill && loopH == 0 && !m_strip;
}

void QWorldBackground::moveByItself()
{
    m_strip = make<Sprite>();
    if (m_content)
        m_strip->addChild(m_content);
    addChild(m_strip);
    if (Config::NowGpu)
        Config::NowGpu->clock->add(this);
    const double width = m_content ? m_content->width() : 0;
    if (!isTiled(name) || !(width > 0))
        return;
    m_tile = width;
    const double widest = std::max(m_moveWidth, m_world->mcObj["screenW"].number()); // That a screen may show.
    const int count = static_cast<int>(std::clamp(std::ceil(widest / width), 1.0, 100.0));
    for (int index = -count; index < count; ++index) {
        if (index == 0)
            continue;
        const Ref<DisplayObject> copy = dynamic_cast<LargeImage*>(m_content.get())
            ? picture()
            : Ref<DisplayObject>(make<QMovieClip>(m_library, m_link, 1, false, true));
        copy->transformationMatrix(m_content->transformationMatrix());
        copy->pivotX(m_content->pivotX());
        copy->pivotY(m_content->pivotY());
        copy->x(m_content->x() + index * width);
        m_strip->addChild(copy);
    }
}

void QWorldBackground::advanceTime(double)
{
    double way = m_strip->x() + xp;
    if (m_tile > 0)
        way -= m_tile * std::floor(way / m_tile);
    else if (way > m_moveWidth)
        way = 0;
    m_strip->x(way);
    m_strip->y(m_strip->y() + yp);
}

// Place

void QWorldBackground::placeY() { Sprite::y(m_y + m_shake + m_sunk); }

void QWorldBackground::y(double y)
{
    m_y = y;
    placeY();
}

void QWorldBackground::shakeY(double shake)
{
    m_shake = shake;
    placeY();
}

void QWorldBackground::updateYScale(double zoomedOut, double risen)
{
    m_zoomedOut = std::isnan(zoomedOut) ? m_zoomedOut : zoomedOut;
    m_risen = std::isnan(risen) ? m_risen : risen;
    if (m_sinks == 0)
        return;
    m_sunk = m_sinks * (isFloorMax ? m_risen : m_zoomedOut);
    placeY();
}

void QWorldBackground::updateY(double risen, double zoomedOut)
{
    m_sunk = risen * moveYScale + m_sinks * zoomedOut;
    placeY();
}

void QWorldBackground::setMoveWidth(double width)
{
    m_moveWidth = width;
    updateCameraX(m_zoom, m_offset);
}

void QWorldBackground::setMoveHeight(double height)
{
    m_sinks = height;
    updateYScale();
}

void QWorldBackground::resize(double width, double height, double floorWidth, double moveYScale)
{
    m_view = { width, height };
    max_width = floorWidth;
    this->moveYScale = moveYScale;
    updateCameraX(m_zoom, m_offset);
    if (name != "水波" || m_water || !m_content)
        return;
    const Rectangle place = getBounds(nullptr);
    m_water = make<QDisplacementMapFilter>(
        Ref(this), m_record, std::min(place.width, width), std::min(place.height, height));
    m_water->start();
}

void QWorldBackground::updateCameraX(double zoom, double offset)
{
    m_zoom = zoom;
    const double room = m_moveWidth * zoom - m_view.x, floorRoom = max_width * zoom - m_view.x;
    m_moves = room > 0 && floorRoom > 0;
    if (m_moves)
        moveXScale = room / floorRoom;
    updateX(offset);
}

// What fits into the view stays where it is on the screen; anything wider shows its end when the floor does.
void QWorldBackground::updateX(double offset)
{
    m_offset = std::isnan(offset) ? m_offset : offset;
    x(m_moves ? m_offset * moveXScale - m_offset : -m_offset);
    m_areas.place();
}
