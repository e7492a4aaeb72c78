#include "engine/sprites/SpriteSurroundings.h"

#include "display/stage.h"
#include "display/tween.h"
#include "engine/base/QHitCheck.h"
#include "engine/movie/ExecQScript.h"
#include "engine/movie/QImage.h"
#include "engine/sprites/QGameSprite.h"
#include "engine/sprites/scene_areas.h"
#include "shell/Config.h"
#include "shell/warn.h"

// Areas

template <class Action>
void SpriteSurroundings::forBorders(const Action& action) const
{
    if (!m_sprite.u_area || !m_sprite.world())
        return;
    const std::vector<Value> own = m_sprite.u_area->items, layers = m_sprite.world()->areaBorders->items;
    for (auto area = own.rbegin(); area != own.rend(); ++area)
        if (const auto body = SpriteAreas::isBorder(*area) ? m_sprite.placed(*area) : std::nullopt)
            for (auto layer = layers.rbegin(); layer != layers.rend(); ++layer)
                forSceneAreas(*layer, [&](const Text&, const Value& place) { action(*body, place); });
}

// Icons show and gates open where the one stands whom the camera follows.
void SpriteSurroundings::lookForGates(const Value& areas) const
{
    forSceneAreas(areas, [&](const Text& name, const Value& area) {
        if (!area["disable"] && (name.contains("ico") || name.contains("传送门")))
            m_sprite.world()->checkIco(area, m_sprite.x());
    });
}

double SpriteSurroundings::lookAround(const Value& moved)
{
    const bool isFollowed = m_sprite.isMainFollow();
    if (!moved.isAbsent()) { // A layer has moved. Nobody is pushed by that.
        if (isFollowed)
            lookForGates(moved);
        return 0;
    }
    if (isFollowed) // At the scene's ends he moves, and the layers don't.
        for (const Value& areas : std::vector<Value>(m_sprite.world()->areaBorders->items))
            lookForGates(areas);
    const Ref<QGameSprite> kept = &m_sprite;
    double deepest = 0;
    forBorders([&](const PlacedArea& body, const Value& area) {
        if (!area["line"].isAbsent() && area["line"].integer() != m_sprite.line())
            return;
        const PlacedArea place = PlacedArea::fromValue(area);
        const bool isIn = !area["disable"] && (area["isPush"] || area["isAction"]) && body.overlaps(place);
        const auto* inside = area["inD"].as<Map>();
        const bool wasIn = inside && inside->has(kept);
        if (isIn && area["isPush"])
            if (const double way = QHitCheck::crossX(body.x, body.x2, place.x, place.x2);
                std::abs(way) > std::abs(deepest))
                deepest = way;
        if (isIn ? area["isAction"] && !wasIn : wasIn)
            m_sprite.onAreaIn(area, isIn);
    });
    return deepest;
}

void SpriteSurroundings::enterArea(const Value& area, bool isInside)
{
    if (!area["inD"].as<Map>())
        area.set("inD", dictionary());
    const Ref<QGameSprite> sprite = &m_sprite;
    if (isInside)
        area["inD"].as<Map>()->set(sprite, true);
    else
        area["inD"].as<Map>()->remove(sprite);
    const auto* clip = area["o"]["zm"].as<QMovieClip>();
    if (const Value script = clip && clip->ecq ? clip->ecq->getCurrQScript() : Value(); !script.isAbsent()) {
        const std::string id = area["o"]["id"].toText().string(); // "door_open": open
        try {
            script.call("onAreaAction", { id.substr(id.find('_') + 1), isInside, sprite, area });
        } catch (const std::runtime_error& error) {
            warn({ "onAreaAction", error.what() });
        }
    }
    sprite->dispatchEventWith(isInside ? EVENT_WORLD_AREA_IN : EVENT_WORLD_AREA_OUT, false, area);
}

bool SpriteSurroundings::checkNoJumpLine() const
{
    bool isBlocked = false;
    forBorders([&](const PlacedArea& body, const Value& area) {
        isBlocked = isBlocked
            || (!area["line"].isAbsent() && area["line"].integer() != m_sprite.line()
                && body.overlaps(PlacedArea::fromValue(area)));
    });
    return isBlocked;
}

// Others

double SpriteSurroundings::addOppsitMove(double way, const Ref<QGameSprite>& other)
{
    if (way == 0)
        return 0;
    const double target = m_sprite.x() + way;
    m_sprite.moveToX(target, 0.2, other);
    return m_sprite.x() - target;
}

// The area that marks it, or the only one, in the parent's coordinates.
Value SpriteSurroundings::suctionArea() const
{
    const auto* areas = m_sprite.getCurrArea().as<List>();
    if (!areas)
        return nullptr;
    for (auto area = areas->items.rbegin(); area != areas->items.rend(); ++area)
        if (SpriteAreas::kindOf(*area) == SpriteAreas::marker)
            return *area;
    return areas->length() == 1 ? areas->at(0) : Value(nullptr);
}

static Point middleOf(const QGameSprite& sprite, const Value& area)
{
    const auto half = [&](const char* key) { return area[key].integer() >> 1; };
    return sprite.matrix() * Point{ area["x"].number() + half("w"), area["y"].number() + half("h") };
}

void SpriteSurroundings::hitGotoAndPlayLabel(const Ref<QGameSprite>& victim, const Text& label)
{
    if (!label.contains("吸") || !victim->getIsExistLabel("被吸中") || !Config::NowGpu)
        return;
    const Ref<QGameSprite> attacker = &m_sprite;
    const auto play = [](const Ref<QGameSprite>& sprite, const Text& wanted) {
        sprite->forceLabel(wanted);
        sprite->loopNum = 0; // Until the victim is there.
    };
    play(victim, "被吸中");
    victim->zml->stopMove();
    const Value from = victim->suctionArea();
    play(attacker, label);
    const Value to = suctionArea();
    const Point start{ victim->x(), victim->superY() };
    const Point way
        = to.isAbsent() ? Point() : middleOf(*attacker, to) - (from.isAbsent() ? start : middleOf(*victim, from));
    if (const Ref<Container> outer = attacker->parent(); outer && outer == victim->parent()) {
        const bool isInFront = outer->getChildIndex(victim) > outer->getChildIndex(attacker);
        if (isInFront != (to["oi"] == "后"))
            outer->swapChildren(victim, attacker);
    }

    const int taken = victim->labelNumber(), taking = attacker->labelNumber();
    const Ref<Tween> pull = make<Tween>(victim, 0.5, "easeIn");
    pull->animate("x", start.x + way.x);
    pull->animate("jumpY", start.y + way.y - victim->y());
    pull->onUpdate = bind<&QGameSprite::updateMoveX>(victim.get());
    pull->onComplete = [=] {
        const auto end = [](const Ref<QGameSprite>& sprite, int number, const Text& wanted) {
            if (number != sprite->labelNumber() || sprite->isDispose)
                return; // Somebody else has come between.
            const double height = sprite->jumpY();
            sprite->loopNum = NAN; // Without such a label this pass is the last one.
            sprite->forceLabel(wanted);
            sprite->jumpY(height);
        };
        end(victim, taken, "被吸中结束");
        end(attacker, taking, label + "结束");
    };
    Config::NowGpu->clock->add(pull);
}

// Pictures

void SpriteSurroundings::addHiddenDisplay(const Text& group)
{
    if (!hiddenDisplayV)
        hiddenDisplayV = list();
    if (hiddenDisplayV->indexOf(group) < 0)
        hiddenDisplayV->add(group);
}

void SpriteSurroundings::removeHiddenDisplay(const Text& group)
{
    if (hiddenDisplayV && hiddenDisplayV->remove(group) && hiddenDisplayV->length() == 0)
        hiddenDisplayV = nullptr;
}

void SpriteSurroundings::hidePictures()
{
    if (hiddenDisplayV)
        for (const Ref<DisplayObject>& child : m_sprite.children())
            if (auto* image = dynamic_cast<QImage*>(child.get());
                image && hiddenDisplayV->indexOf(m_sprite.getTextureGroupName(image->displayLibName())) >= 0)
                image->visible(false);
}
