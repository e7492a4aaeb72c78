#include "engine/world/StageLight.h"

#include "device/device.h"
#include "display/gradient.h"
#include "display/stage.h"
#include "engine/base/Util.h"
#include "engine/world/MutilePersonCamera.h"
#include "engine/world/QWorld.h"
#include "engine/world/WorldSprite.h"
#include "object/serial.h"

#include <numbers>

REFLECT(StageLight, Object, stageStype, flushLight, lba, lbc_col, lightBgAlpha, lightBgColor, lightAlpha, lightColor,
    lightSize, lightProperty, getLightObjByName, getMaskLightT);

static constexpr double pixels = 1000; // The picture's width and height, whatever it covers.
static constexpr const char* lightening = "destinationColor_sourceColor";

void StageLight::construct(const Ref<QWorld>& world)
{
    m_world = world;
    Util::addBlendMode(lightening);
    m_picture = make<RenderTexture>(pixels, pixels, true, 1);
    m_cover = make<Image>(m_picture);
    m_cover->touchable(false);
    m_light = make<Image>(getMaskLightT(list({ 0xFFFFFF, 0xFFFFFF, 0xFFFFFF })));
    m_light->pivotX(m_light->width() / 2);
    m_light->pivotY(m_light->height() / 2);
    readScene();
}

void StageLight::readScene()
{
    const Value scene = m_world->mcObj["property"];
    for (const auto& [key, member] : std::initializer_list<std::pair<const char*, const char*>>{ { "lba", "lba" },
             { "lbc_col", "lbc_col" }, { "la", "lightAlpha" }, { "l_col", "lightColor" }, { "ls", "lightSize" } })
        if (const double given = scene[key].number(); !std::isnan(given))
            Value(Ref(this)).set(member, given);
    const Value lights = scene["lobj"];
    lightProperty = lights.as<Map>() ? deepCopy(lights).as<Map>() : record();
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
    m_cover->blendMode(type == 2 || type == 4 || type == 5 ? lightening : "auto");
    m_isDue = true;
    m_world->getTopSp()->addChild(m_cover);
    advance();
}

// The look

void StageLight::lba(double alpha)
{
    m_darkAlpha = alpha;
    m_isDue = true;
}

void StageLight::lbc_col(unsigned color)
{
    m_darkColor = color;
    m_isDue = true;
}

void StageLight::lightAlpha(double alpha)
{
    m_light->alpha(alpha);
    m_isDue = true;
}

void StageLight::lightColor(unsigned color)
{
    m_light->color(color);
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
        const unsigned color = colors ? colors->at(stop).integer() & 0xFFFFFF : 0;
        gradient.stops.push_back({ places[stop], toUint32(alpha * 255 + 0.5) << 24 | color });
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
    const std::vector<Shown> lights = shown();
    const bool moves = std::ranges::any_of(lights, [](const Shown& one) {
        const auto* clip = dynamic_cast<const QMovieClip*>(one.light.get());
        return clip && clip->isMovie();
    });
    const bool isLost = std::exchange(m_losses, TextureRoot::losses()) != TextureRoot::losses();
    if (std::exchange(m_isDue, false) || moves || isLost || lights != m_drawn)
        draw(lights);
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
        size *= 1.05 + 0.05 * std::sin(Device::current().runningTime() / 1000 * std::numbers::pi);
    const Point place{ (m_place->x - m_cover->x()) / m_cover->scaleX(),
        (m_place->y - m_cover->y()) / m_cover->scaleY() };
    m_light->place(place.x, place.y, size / m_cover->scaleX(), size / m_cover->scaleY(), 0, 0);
}

std::vector<StageLight::Shown> StageLight::shown() const
{
    std::vector<Shown> all;
    if (m_type != 5 && m_place)
        all.push_back({ m_light, m_light->matrix() });
    if (!showsSceneLights())
        return all;
    for (const Value& light : m_world->lightV->items)
        if (const auto* from = light["p"].as<DisplayObject>(); from->stage()) {
            const Ref<DisplayObject> display = light["d"].as<DisplayObject>();
            all.push_back({ display, from->matrixTo(m_cover.get()) * display->matrix() });
        }
    return all;
}

void StageLight::draw(const std::vector<Shown>& lights)
{
    m_drawn = lights;
    m_picture->clear(lbc_col(), lba());
    for (const auto& [light, place] : lights) {
        if (const Value look = lightProperty->get(light->name); look.isObject()) {
            light->alpha(look["lba"].isAbsent() ? light->alpha() : look["lba"].number());
            if (!look["lbc_col"].isAbsent())
                light->color(static_cast<unsigned>(look["lbc_col"].integer()));
        }
        light->blendMode(m_type == 1 || m_type == 3 ? "erase" : "normal");
        m_picture->draw(light, place);
    }
}
