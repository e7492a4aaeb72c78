#include "engine/world/StageLight.h"

#include "device/device.h"
#include "display/gradient.h"
#include "engine/base/Util.h"
#include "engine/world/MutilePersonCamera.h"
#include "engine/world/QWorld.h"
#include "engine/world/WorldSprite.h"
#include "object/serial.h"

REFLECT(StageLight, Object, stageStype, flushLight, lba, lbc_col, lightBgAlpha, lightBgColor, lightAlpha, lightColor,
    lightSize, lightProperty, getLightObjByName, getMaskLightT);

static constexpr double pixels = 1000; // The picture's width and height, whatever it covers.
static constexpr const char* lightening = "destinationColor_sourceColor";

void StageLight::construct(const Ref<QWorld>& world)
{
    m_world = world.get();
    Util::addBlendMode(lightening);
    m_picture = make<RenderTexture>(pixels, pixels, true, 1);
    m_cover = make<Image>(m_picture);
    m_cover->touchable(false);
    m_light = make<Image>(getMaskLightT());
    m_light->pivotX(m_light->width() / 2);
    m_light->pivotY(m_light->height() / 2);
    if (const Value lights = world->mcObj["property"]["lobj"]; lights.as<Map>())
        lightProperty = deepCopy(lights).as<Map>();
}

void StageLight::dispose()
{
    m_cover->removeFromParent(true);
    m_light->texture()->dispose();
    m_picture->dispose();
    retire();
}

void StageLight::stageStype(int type)
{
    m_type = type;
    const Value scene = m_world->mcObj["property"];
    const auto read
        = [&](const char* key, double usual) { return std::isnan(scene[key].number()) ? usual : scene[key].number(); };
    m_dark = showsSceneLights() ? Look{ 0xFFFFFF, 0.05 } : Look{ 0, 0.85 };
    m_dark = { static_cast<unsigned>(read("lbc_col", m_dark.color)), read("lba", m_dark.alpha) };
    m_own = { static_cast<unsigned>(read("l_col", 0xFFFFFF)), read("la", 1) };
    m_size = read("ls", 900);
    m_cover->blendMode(type == 2 || type == 4 || type == 5 ? lightening : "auto");
    m_isDue = true;
    m_world->getTopSp()->addChild(m_cover);
    advance();
}

// The look

void StageLight::lba(double alpha)
{
    m_dark.alpha = alpha;
    m_isDue = true;
}

void StageLight::lbc_col(unsigned color)
{
    m_dark.color = color;
    m_isDue = true;
}

void StageLight::lightAlpha(double alpha)
{
    m_own.alpha = alpha;
    m_isDue = true;
}

void StageLight::lightColor(unsigned color)
{
    m_own.color = color;
    m_isDue = true;
}

void StageLight::lightSize(double size)
{
    m_size = size;
    m_isDue = true;
}

Value StageLight::getLightObjByName(const Text& name)
{
    if (!lightProperty->has(name))
        lightProperty->set(name, record());
    return lightProperty->get(name);
}

Ref<Texture> StageLight::getMaskLightT(const Ref<List>& colors, const Ref<List>& alphas)
{
    constexpr int size = 200, radius = size / 2;
    constexpr double places[] = { 0, 150 / 255.0, 1 }, usual[] = { 1, 1, 0 };
    Gradient gradient;
    for (int stop = 0; stop < 3; ++stop) {
        const double alpha = alphas ? alphas->at(stop).number() : usual[stop];
        const unsigned color = colors ? static_cast<unsigned>(colors->at(stop).number()) & 0xFFFFFF : 0xFFFFFF;
        gradient.stops.push_back({ places[stop], static_cast<unsigned>(alpha * 255 + 0.5) << 24 | color });
    }
    const Ref<Bitmap> round = make<Bitmap>(size, size);
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x)
            if (const double place = std::hypot(x + 0.5 - radius, y + 0.5 - radius) / radius; place < 1)
                round->pixel(x, y, gradient.at(place));
    return Texture::fromBitmap(round);
}

// Once a frame

void StageLight::advance()
{
    cover();
    carryLight();
    if (hasChanged())
        draw();
}

// The dark reaches beyond the stage, for that shakes. The layer in which it lies sinks when the camera rises.
void StageLight::cover()
{
    const Rectangle stage = m_world->getStageRect();
    const double margin = std::floor(50 * m_world->bgScale());
    m_cover->place(stage.x - margin, stage.y - margin - m_world->getTopSp()->y(), (stage.width + 2 * margin) / pixels,
        (stage.height + 2 * margin) / pixels, 0, 0);
}

std::optional<Point> StageLight::followed() const
{
    const Ref<MutilePersonCamera> camera = m_world->followDisplay;
    const auto* sprite = camera ? dynamic_cast<const WorldSprite*>(camera->followDisplay.get()) : nullptr;
    if (!sprite)
        return std::nullopt;
    return Point{ sprite->x(), sprite->superY() - std::floor(sprite->height() / 2) };
}

// The light glides after him, and breathes where it is alone.
void StageLight::carryLight()
{
    constexpr double ease = 0.3;
    if (const std::optional<Point> goal = followed())
        m_place = !m_place
            ? *goal
            : Point{ m_place->x + (goal->x - m_place->x) * ease, m_place->y + (goal->y - m_place->y) * ease };
    if (!m_place)
        return;
    double size = m_size / m_light->texture()->width();
    if (!showsSceneLights())
        size *= 1.05 + 0.05 * std::sin(Device::current().runningTime() / 1000 * 3.14159265);
    const Point place{ (m_place->x - m_cover->x()) / m_cover->scaleX(),
        (m_place->y - m_cover->y()) / m_cover->scaleY() };
    m_light->place(place.x, place.y, size / m_cover->scaleX(), size / m_cover->scaleY(), 0, 0);
}

bool StageLight::hasChanged()
{
    std::vector<Matrix> places;
    bool moves = false;
    if (showsOwnLight())
        places.push_back(m_light->matrix());
    if (showsSceneLights())
        for (const Value& light : m_world->lightV->items) {
            auto* display = light["d"].as<DisplayObject>();
            const auto* clip = dynamic_cast<const QMovieClip*>(display);
            moves = moves || (clip && clip->isMovie());
            places.push_back(light["p"].as<DisplayObject>()->matrixTo(m_cover.get()) * display->matrix());
        }
    const bool hasMoved = std::exchange(m_drawn, places) != places;
    const bool isLost = std::exchange(m_losses, TextureRoot::losses()) != TextureRoot::losses();
    return std::exchange(m_isDue, false) || hasMoved || moves || isLost;
}

void StageLight::draw()
{
    m_picture->clear(m_dark.color, m_dark.alpha);
    std::size_t index = 0;
    const auto add = [&](const Ref<DisplayObject>& light) {
        light->blendMode(erases() ? "erase" : "normal");
        m_picture->draw(light, m_drawn[index++]);
    };
    if (showsOwnLight()) {
        m_light->color(m_own.color);
        m_light->alpha(m_own.alpha);
        add(m_light);
    }
    for (const Value& light : std::vector<Value>(m_world->lightV->items)) {
        if (!showsSceneLights() || index == m_drawn.size())
            break;
        const Ref<DisplayObject> display = light["d"].as<DisplayObject>();
        if (const Value look = lightProperty->get(display->name); look.isObject()) {
            display->alpha(look["lba"].isAbsent() ? display->alpha() : look["lba"].number());
            if (!look["lbc_col"].isAbsent())
                display->color(static_cast<unsigned>(look["lbc_col"].integer()));
        }
        if (auto* clip = dynamic_cast<QMovieClip*>(display.get()); clip && !clip->isPlay())
            clip->play();
        add(display);
    }
}
