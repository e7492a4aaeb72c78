/*
 * Throws the children of a stopped clip apart. Each becomes a part with its own random share of
 * the speeds, and once started, the clock moves them by fixed amounts per frame, not by elapsed
 * time. It ends when the last part has faded or the clip was disposed of elsewhere.
 */
#include "engine/world/effects/ApartLogic.h"

#include "display/stage.h"
#include "engine/base/Util.h"
#include "engine/world/WorldSprite.h"
#include "object/random.h"
#include "shell/Config.h"

#include <numbers>

REFLECT(ApartLogic, Object, start);

// From 0.3 to 1; lower draws count as 0.3.
static double share() { return std::max(Random::next(), 0.3); }

void ApartLogic::construct(const Ref<QMovieClip>& clip, double xp, double yp)
{
    m_clip = clip;
    clip->stop();
    const double scale = clip->scaleY() != 0 ? clip->scaleY() : 1; // The parts move in the clip's own coordinates.
    const auto* sprite = dynamic_cast<const WorldSprite*>(clip.get()); // He may be above his floor.
    const double floor = (clip->height() - (sprite ? sprite->jumpY() : 0)) / scale;
    const std::vector<Ref<DisplayObject>> all = clip->children();
    for (auto part = all.rbegin(); part != all.rend(); ++part)
        prepare(*part, { xp / scale, yp / scale }, floor);
}

// The part turns around its middle, without moving yet.
void ApartLogic::prepare(const Ref<DisplayObject>& part, const Point& speed, double floor)
{
    const Rectangle box = part->getBounds(part.get());
    const Point middle{ box.x + box.width / 2, box.y + box.height / 2 };
    // Taken through the matrix before the pivot changes it; as the new x and y it makes up for the
    // shift.
    const Point place = part->matrix() * middle;
    part->pivotX(middle.x);
    part->pivotY(middle.y);
    part->x(place.x);
    part->y(place.y);

    constexpr double turn = 20 * std::numbers::pi / 180;
    const double across = speed.x * share(), up = speed.y * share(), spin = turn * share(), fade = 0.05 * share();
    // y is now the part's middle, so it lands half its height above the floor.
    m_parts.push_back({ part, { across, up }, up, spin, fade, floor - part->height() / 2 });
}

void ApartLogic::start()
{
    if (Config::NowGpu)
        Config::NowGpu->clock->add(this);
}

void ApartLogic::advanceTime(double)
{
    // Leaving the clock may drop the last other reference.
    const Ref<ApartLogic> kept = this;
    const double gravity = 2 * Util::powerScale;
    std::erase_if(m_parts, [&](Part& part) {
        DisplayObject& display = *part.display;
        if (part.isFading)
            display.alpha(display.alpha() - part.fade);
        if (display.alpha() <= 0)
            return true;
        display.x(display.x() + part.speed.x);
        display.y(display.y() + part.speed.y);
        part.speed.y += gravity;
        // Only a falling part bounces, or one still below the floor would be thrown up again each
        // frame. The bounce starts from the launch speed, not the last one: -20 gives -18 every
        // time.
        if (display.y() > part.floor && part.speed.y > 0) {
            part.isFading = true;
            part.speed.y = 0.9 * part.launch;
        }
        display.rotation(display.rotation() + part.spin);
        return false;
    });
    if (!m_parts.empty() && !m_clip->isDispose)
        return;
    Config::NowGpu->clock->remove(this);
    m_parts.clear();
    std::exchange(m_clip, nullptr)->dispose();
}
