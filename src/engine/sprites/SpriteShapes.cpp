#include "engine/sprites/SpriteShapes.h"

#include "engine/assets/QAssetManager.h"
#include "engine/base/tell.h"
#include "engine/sprites/QGameSprite.h"

void SpriteShapes::shapeshift(const Text& action, const Value& library, const Text& mcName, const Text& className,
    const Function& finRet, const Ref<List>& argas)
{
    m_change = record({ { "action", action }, { "libObj", library.isAbsent() ? m_sprite.libObj : library },
        { "mcName", mcName }, { "className", className ? className : Text(m_sprite.objectClass().name) },
        { "finRet", finRet }, { "argas", argas } });
    if (!m_sprite.getIsExistLabel(action))
        return load();
    m_sprite.forceLabel(action);
}

bool SpriteShapes::beginsShape()
{
    if (m_change.isAbsent())
        return false;
    load();
    return true;
}

void SpriteShapes::load()
{
    const Value library = m_change["libObj"];
    if (!library.isText())
        return change(library);
    const Ref<QAssetManager> loader = QAssetManager::getInstance();
    loader->addLoad(
        library.text() + ".qmc", "person", whileAlive(&m_sprite, [this](const Value& loaded) { change(loaded); }));
    loader->loadStart();
}

void SpriteShapes::change(const Value& library)
{
    const Value wanted = std::exchange(m_change, nullptr);
    const Class* kind = Class::named(wanted["className"].text().view());
    if (wanted.isAbsent() || library.isAbsent() || !kind || !kind->isA(classOf<QGameSprite>()))
        return;
    const Ref<QGameSprite> old = &m_sprite;
    const Ref<QGameSprite> made = dynamic_cast<QGameSprite*>(kind->create({ library, wanted["mcName"] }).get());
    if (!made || !made->isPerson()) {
        if (made)
            made->dispose();
        return;
    }
    const Value label = old->getLabelObj(wanted["action"].text());
    const int last = label["end"].isAbsent() ? old->totalFrame() - 1 : label["end"].integer();
    Value info = label.isAbsent() ? Value() : old->mcObj["frameInfo"][last];
    if (info.isAbsent())
        info = old->getCurrFrameInfo();
    const Point pivot{ old->pivotX(), old->pivotY() };
    const Ref<QWorld> world = old->world();
    made->turnGameSprite(old);
    const double scale = std::abs(made->scaleX());
    if (!info["pivotX"].isAbsent())
        made->x(made->x() + (info["pivotX"].number() - pivot.x) * scale * made->direction());
    if (!info["pivotY"].isAbsent())
        made->y(made->y() + (info["pivotY"].number() - pivot.y) * scale);
    if (world) {
        world->flushDepth();
        world->flushShadows();
    }
    std::vector<Value> arguments{ made };
    if (const auto* more = wanted["argas"].as<List>())
        arguments.insert(arguments.end(), more->items.begin(), more->items.end());
    tell(wanted["finRet"].function(), std::span<const Value>(arguments));
}

void SpriteShapes::turnGameSprite(const Ref<QGameSprite>& old)
{
    const Ref<QWorld> world = old->world();
    const bool wasFollowed = old->isCameraFollow;
    m_sprite.obj = old->obj;
    m_sprite.shadowType(old->shadowType());
    m_sprite.scale(old->scale());
    m_sprite.faceLike(*old);
    m_sprite.fightData(old->fightData());
    if (old->name)
        m_sprite.name = old->name;
    m_sprite.missionObj(old->missionObj());
    if (const Value touch = world ? world->getTouchDisplay(old) : Value(); !touch.isAbsent())
        world->addTouchDisplay(&m_sprite, touch["retFun"].function(), touch["argas"].as<List>());
    m_sprite.x(old->x());
    m_sprite.y(old->y());
    if (m_sprite.followTipD && old->followTipD)
        m_sprite.followTipD->visible(old->followTipD->visible());
    m_sprite.isCheckBorder = old->isCheckBorder;
    m_sprite.isCheckWorldBorder = old->isCheckWorldBorder;
    if (world && m_sprite.isPerson())
        world->addPerson(&m_sprite, old->line());
    m_sprite.y(old->y()); // He may stand beside his line.
    m_sprite.visible(old->visible());
    m_sprite.takeControl(old);
    if (wasFollowed)
        m_sprite.follow();
    for (const auto& [type, listener] : old->keptListeners())
        m_sprite.addEventListener2(type, listener);
    old->dispatchEventWith(EVENT_TURN_GAME_SPRITE, false, Ref(&m_sprite));
    old->visible(false);
    old->dispose();
}
