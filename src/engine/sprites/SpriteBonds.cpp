#include "engine/sprites/SpriteBonds.h"

#include "engine/base/QSetTimeout.h"
#include "engine/sprites/QGameSprite.h"

#include <numbers>

SpriteBonds::~SpriteBonds() = default;

// Holding

void SpriteBonds::addPast(const Ref<QGameSprite>& sprite)
{
    isCancelPast = false;
    if (!pastArr)
        pastArr = list();
    if (pastArr->indexOf(sprite) < 0)
        pastArr->add(sprite);
}

void SpriteBonds::removePast(const Ref<QGameSprite>& sprite)
{
    if (pastArr && pastArr->remove(sprite) && pastArr->length() == 0)
        pastArr = nullptr;
}

void SpriteBonds::beHeld(const Value& area, const Ref<QGameSprite>& holder)
{
    pastObj = area;
    if (!holder)
        return;
    isCancelPast = false;
    if (holder == p_qgs)
        return;
    cancelPast();
    if (!p_qgs)
        p_qgs = holder;
}

void SpriteBonds::holdAgain(const Value& area)
{
    if (!pastArr)
        return;
    isCancelPast = false;
    for (const Value& one : std::vector(pastArr->items))
        if (auto* held = one.as<QGameSprite>())
            held->past(area, &m_sprite);
}

void SpriteBonds::cancelPast()
{
    if (isNoCancelPast || !p_qgs)
        return;
    const Ref<QGameSprite> kept = &m_sprite;
    std::exchange(p_qgs, nullptr)->removePast(kept);
    m_sprite.rotation(0); // The throw may have turned him, too.
    if (!m_sprite.isPlay() && !m_sprite.isLoopStop())
        m_sprite.play(); // The throw had stopped him.
    if (m_sprite.jumpY() < 0 && !m_sprite.isThrown())
        m_sprite.fall();
    if (std::exchange(m_hasEnded, false))
        m_sprite.frameComplete();
}

void SpriteBonds::releaseAll()
{
    if (const Ref<List> all = std::exchange(pastArr, nullptr))
        for (const Value& one : all->items)
            if (auto* held = one.as<QGameSprite>(); held && held->p_qgs == &m_sprite)
                held->cancelPast();
}

void SpriteBonds::letGoLater()
{
    isCancelPast = true;
    const Ref<QSetTimeout> clock = QSetTimeout::getInstance();
    clock->clearTimeout(std::exchange(m_timer, 0));
    if (isNoCancelPast || (!pastArr && !p_qgs))
        return;
    const auto letGo = [this] {
        if (!isCancelPast || isNoCancelPast)
            return;
        cancelPast();
        releaseAll();
    };
    m_timer = clock->setTimeout(whileAlive(&m_sprite, letGo), 500, {});
}

bool SpriteBonds::holdsByFrame() const
{
    return m_sprite.u_area2 && std::ranges::any_of(m_sprite.u_area2->items, [](const Value& area) {
        return SpriteAreas::isStrike(area) && area["p"];
    });
}

bool SpriteBonds::waitsForRelease()
{
    m_hasEnded = m_hasEnded || p_qgs;
    return static_cast<bool>(p_qgs);
}

void SpriteBonds::followHolder()
{
    const Ref<QGameSprite> holder = p_qgs;
    const Value turned = holder->mcObj["areaRotation"][holder->currentFrame()];
    double x = 0;
    if (!turned.isAbsent()) {
        const Point there = holder->matrix() * Point::fromValue(turned);
        m_sprite.rotation(turned["r"].number() * std::numbers::pi / 180 * holder->gameDirection());
        m_sprite.moveToX(x = there.x);
        m_sprite.jumpY(there.y - m_sprite.y());
    } else if (const auto area = holder->placed(pastObj)) {
        const auto half = [](double length) { return std::floor(std::trunc(length) / 2); };
        m_sprite.moveToX(x = area->x + half(area->width()));
        m_sprite.jumpY(area->y - holder->y() + half(area->height()) + half(m_sprite.height()));
    } else {
        return;
    }
    if (holder->isPerson()) // Where a border has stopped the one, the other gives way.
        holder->addOppsitMove(m_sprite.x() - x, &m_sprite);
}

void SpriteBonds::flushPastPosition()
{
    if (pastArr)
        for (const Value& one : std::vector(pastArr->items))
            if (auto* held = one.as<QGameSprite>(); held && held->p_qgs == &m_sprite)
                held->followHolder();
    for (const Effect& effect : m_effects) {
        effect.clip->x(m_sprite.x() + m_sprite.icoX * m_sprite.gameDirection());
        effect.clip->y(m_sprite.superY() - effect.height * m_sprite.scaleY() + m_sprite.icoY);
    }
}

// Effects

void SpriteBonds::order(const Effect& effect)
{
    const Ref<Container> outer = m_sprite.parent();
    if (!outer)
        return;
    const bool isThere = effect.clip->parent() == outer;
    const int own = outer->getChildIndex(&m_sprite), other = isThere ? outer->getChildIndex(effect.clip) : -1;
    if (isThere && other == own + (effect.isBehind ? -1 : 1))
        return;
    const int place = isThere && other < own ? own - 1 : own; // His own place without the clip.
    outer->addChildAt(effect.clip, effect.isBehind ? place : place + 1);
}

void SpriteBonds::addEffect(const Ref<QMovieClip>& clip, bool isBehind, const Value& record)
{
    if (std::ranges::find(m_effects, clip, &Effect::clip) != m_effects.end())
        return;
    clip->direction(m_sprite.gameDirection());
    m_effects.push_back({ clip, record, m_sprite.getAreaHeight(), isBehind });
    order(m_effects.back());
    flushPastPosition();
}

void SpriteBonds::removeEffect(const Ref<QMovieClip>& clip)
{
    if (std::erase_if(m_effects, [&](const Effect& effect) { return effect.clip == clip; }) > 0)
        clip->removeFromParent();
}

void SpriteBonds::turnEffects()
{
    for (const Effect& effect : m_effects)
        effect.clip->direction(m_sprite.gameDirection());
}

void SpriteBonds::orderEffects()
{
    for (const Effect& effect : std::vector(m_effects))
        order(effect);
}

void SpriteBonds::forgetBonds()
{
    QSetTimeout::getInstance()->clearTimeout(std::exchange(m_timer, 0));
    isNoCancelPast = m_hasEnded = false;
    if (const Ref<QGameSprite> holder = std::exchange(p_qgs, nullptr))
        holder->removePast(&m_sprite);
    releaseAll();
    for (const Effect& effect : std::exchange(m_effects, {}))
        effect.clip->dispose();
}
