/*
 * Keeps a list of the bags that were thrown and asks them, when the player's sprite moves, whether
 * he opens one. show() starts listening to that sprite, and onMove() stops once the list is empty.
 * A bag leaves the list when it opens or is disposed of.
 */
#include "engine/world/effects/ShowPropLogic.h"

#include "engine/server/RoleInfo.h"
#include "engine/world/QWorld.h"
#include "engine/world/WorldSprite.h"
#include "object/statics.h"

REFLECT(ShowPropLogic, Object, getInstance, show);

static Ref<ShowPropLogic> droppedProps;
static const Statics statics(Lifetime::Restart, droppedProps);

Ref<ShowPropLogic> ShowPropLogic::getInstance()
{
    if (!droppedProps)
        droppedProps = make<ShowPropLogic>();
    return droppedProps;
}

void ShowPropLogic::show(const Ref<WorldSprite>& sprite, const Value& items)
{
    const Ref<WorldSprite> user = RoleInfo::getInstance()->user.as<WorldSprite>();
    const Ref<Container> place = sprite->parent();
    if (!user || !place)
        return;
    const Ref<QProp> prop = make<QProp>("effect", "掉落物品");
    prop->obj = items;
    prop->x(sprite->x());
    prop->y(sprite->superY() - std::floor(sprite->height() / 2));
    prop->floor = sprite->y();
    // Place and floor are set before this, since coming onto the stage starts the flight.
    place->addChild(prop);
    m_waiting.push_back(prop);
    // One that goes with its world is not waited for.
    prop->addEventListener(QMovieClip::EVENT_MC_DISPOSE,
        whileAlive(this, [this, prop = prop.get()] { std::erase(m_waiting, Ref(prop)); }));
    user->addEventListener2(WorldSprite::EVENT_SPRITE_MOVE_LISTENER, bind<&ShowPropLogic::onMove>(this));
}

void ShowPropLogic::onMove()
{
    const Ref<WorldSprite> user = RoleInfo::getInstance()->user.as<WorldSprite>();
    if (!user)
        return;
    // A copy, because opened bags are erased on the way. The newest is asked first, and only bags
    // in the sprite's own parent count, as their coordinates can be compared with his.
    const std::vector<Ref<QProp>> all = m_waiting;
    for (auto prop = all.rbegin(); prop != all.rend(); ++prop)
        if ((*prop)->parent() == user->parent() && (*prop)->check(user->x(), user->jumpY()))
            std::erase(m_waiting, *prop);
    if (m_waiting.empty())
        user->removeEventListener2(WorldSprite::EVENT_SPRITE_MOVE_LISTENER, bind<&ShowPropLogic::onMove>(this));
}
