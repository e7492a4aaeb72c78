#include "engine/sprites/ShadowLogic.h"

#include "device/device.h"
#include "display/stage.h"
#include "engine/sprites/QGameSprite.h"
#include "object/random.h"
#include "shell/Config.h"

#include <numbers>

REFLECT(ShadowLogic, Object, flushShadowPosition);

static double settingOf(const Value& light, const char* key, double usual)
{
    const Value value = light["o"].get(key);
    return value.isAbsent() ? usual : value.number();
}

void ShadowLogic::construct(const Ref<QGameSprite>& sprite) { m_sprite = sprite.get(); }

void ShadowLogic::dispose()
{
    if (Config::NowGpu)
        Config::NowGpu->clock->remove(this);
    const Ref<QWorld> world = m_sprite->world();
    const Value own = Ref(m_sprite);
    if (world)
        for (const Value& light : world->lightShadowV->items)
            if (auto* shadows = light["sd"].as<Map>()) {
                if (auto* image = shadows->get(own)["si"].as<QImage>())
                    image->removeFromParent(true);
                shadows->remove(own);
            }
    m_flickers.clear();
    retire();
}

// The sprite's own shadow, without lights

void ShadowLogic::resetOwn()
{
    const Ref<QWorld> world = m_sprite->world();
    const Ref<QImage> own = m_sprite->shadowImg;
    const bool isSilhouette = m_sprite->shadowType() == 1, isLit = world->lightShadowV->length() > 0;
    const Ref<Texture> texture = isLit ? world->shadowT2 : world->shadowT;
    if (!isSilhouette && own->texture() != texture) {
        own->texture(texture);
        own->readjustSize();
        const Rectangle box = own->box();
        own->pivotX(std::trunc(box.width / 2));
        own->pivotY(isLit ? box.height : std::trunc(box.height / 2)); // One that is drawn out begins at the feet.
        own->scaleX(1);
        own->skewX(0);
        own->width(m_sprite->getShadowObj()["w"].number() * m_sprite->shadowWScale);
    }
    own->alpha(isSilhouette ? 0.4 : 1);
    own->skewX(0);
    own->scaleY(m_sprite->shadowImgY);
}

// Lights

void ShadowLogic::flushShadowPosition()
{
    const Ref<QWorld> world = m_sprite->world();
    if (!world || !m_sprite->shadowImg)
        return;
    resetOwn();
    const Point place{ m_sprite->x(), m_sprite->superY() };
    const std::vector<Value> lights = world->lightShadowV->items;
    Value nearest; // Of those that draw out his own shadow.
    double nearestDistance = std::numeric_limits<double>::infinity();
    double brightest = 0;
    for (auto light = lights.rbegin(); light != lights.rend(); ++light) {
        const Value how = (*light)["o"];
        if (how["ps"] || (!how["visible"].isAbsent() && !how["visible"]))
            continue;
        const double distance = (Point::fromValue(*light) - place).length();
        const bool reaches = distance < (*light)["lr"].number();
        if (how["ums"]) {
            if (distance < nearestDistance) {
                nearest = *light;
                nearestDistance = distance;
            }
        } else if (reaches) {
            const Ref<QImage> image = pictureFor(*light);
            draw(*light, image, distance);
            brightest = std::max(brightest, image->alpha());
        } else if (auto* image = (*light)["sd"][Ref(m_sprite)]["si"].as<QImage>()) {
            image->removeFromParent();
        }
    }
    if (!nearest.isAbsent() && nearestDistance < nearest["lr"].number())
        draw(nearest, m_sprite->shadowImg, nearestDistance);
    else if (nearest.isAbsent()) // His own one goes while those of the lights come, at the rim of their reach.
        m_sprite->shadowImg->alpha(m_sprite->shadowImg->alpha() * std::max(1 - brightest / 0.15, 0.0));
}

Ref<QImage> ShadowLogic::pictureFor(const Value& light)
{
    if (!light["sd"].as<Map>())
        light.set("sd", dictionary());
    auto* shadows = light["sd"].as<Map>();
    const Value own = Ref(m_sprite);
    Ref<QImage> image = shadows->get(own)["si"].as<QImage>();
    if (!image) {
        image = make<QImage>(m_sprite->shadowImg->texture());
        image->touchable(false);
        shadows->set(own, record({ { "si", image } }));
    }
    if (image->texture() != m_sprite->shadowImg->texture()) {
        image->texture(m_sprite->shadowImg->texture());
        image->readjustSize();
    }
    if (!image->parent())
        m_sprite->world()->shadowSp->addChild(image);
    image->visible(m_isVisible);
    return image;
}

void ShadowLogic::draw(const Value& light, const Ref<QImage>& image, double distance)
{
    constexpr double flattest = 100 * std::numbers::pi / 180; // Always towards the viewer.
    const Ref<QImage> own = m_sprite->shadowImg;
    const bool isUpwards = static_cast<bool>(light["o"]["lp"]);
    const double share = distance / light["lr"].number(), height = m_sprite->height();
    double angle = std::atan2(light["x"].number() - m_sprite->x(), -m_sprite->superY());
    if (std::abs(angle) < flattest)
        angle = angle < 0 ? -flattest : flattest;
    const double shortest = height * settingOf(light, "minHS", 1);
    const double length = shortest + (height * settingOf(light, "maxHS", 1.3) - shortest) * share;

    if (m_sprite->shadowType() == 1)
        image->color(0);
    image->alpha((1 - share) * settingOf(light, "strength", 0.6));
    image->pivotX(own->pivotX());
    image->pivotY(own->pivotY());
    image->scaleX(own->scaleX());
    image->skewX(isUpwards ? angle : -angle);
    image->x(m_sprite->x());
    image->y(m_sprite->y() + (isUpwards ? m_sprite->jumpY() : -m_sprite->jumpY() * share));
    image->height(isUpwards ? -length : length);
    if (image != own)
        flicker(light, image, isUpwards ? -length : length);
}

// Flickering

void ShadowLogic::swing(Flicker& flicker)
{
    const double chance = Random::next();
    flicker.goal = flicker.least + (flicker.most - flicker.least) * chance;
    flicker.step = flicker.goal / std::max(flicker.fewest + (flicker.longest - flicker.fewest) * chance, 1.0);
    flicker.isEnding = false;
}

void ShadowLogic::flicker(const Value& light, const Ref<QImage>& image, double height)
{
    const auto known = std::ranges::find(m_flickers, light, &Flicker::light);
    if (known != m_flickers.end()) {
        known->image = image;
        known->height = height;
        image->height(height + std::copysign(known->added, height));
        return;
    }
    const auto either
        = [&](const char* one, const char* other) { return settingOf(light, one, settingOf(light, other, 0)); };
    const double most = either("ssrmax", "ssrmin"), longest = either("ssmaxs", "ssmins");
    if (!(most > 0) || !(longest > 0))
        return;
    Flicker begun{ .light = light,
        .image = image,
        .height = height,
        .least = m_sprite->height() * either("ssrmin", "ssrmax"),
        .most = m_sprite->height() * most,
        .fewest = either("ssmins", "ssmaxs"),
        .longest = longest };
    swing(begun);
    m_flickers.push_back(begun);
    visible(m_isVisible);
}

void ShadowLogic::visible(bool isVisible)
{
    m_isVisible = isVisible;
    if (const Ref<QWorld> world = m_sprite->world())
        for (const Value& light : world->lightShadowV->items)
            if (auto* image = light["sd"][Ref(m_sprite)]["si"].as<QImage>())
                image->visible(isVisible);
    if (!Config::NowGpu)
        return;
    if (isVisible && !m_flickers.empty())
        Config::NowGpu->clock->add(this);
    else
        Config::NowGpu->clock->remove(this);
}

void ShadowLogic::advanceTime(double)
{
    const double now = Device::current().now();
    if (now - m_lastStep < 30)
        return;
    m_lastStep = now;
    for (Flicker& flicker : m_flickers) {
        if (!flicker.image->parent())
            continue;
        flicker.added += flicker.isEnding ? -flicker.step : flicker.step;
        if (flicker.added >= flicker.goal) {
            flicker.added = flicker.goal;
            flicker.isEnding = true;
        } else if (flicker.added <= 0) {
            flicker.added = 0;
            swing(flicker);
        }
        flicker.image->height(flicker.height + std::copysign(flicker.added, flicker.height));
    }
}
