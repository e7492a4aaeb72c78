#include "engine/world/QWorld.h"

#include "display/stage.h"
#include "engine/assets/QAssetManager.h"
#include "engine/base/QSetTimeout.h"
#include "engine/base/Util.h"
#include "engine/base/running_world.h"
#include "engine/world/WorldSprite.h"
#include "object/statics.h"

REFLECT(QWorld, Sprite, EVENT_REMOVE_PERSON, EVENT_DISPOSE, instance, setMovieObject, libObj, mcName, mcObj,
    readonly(bgScale), readonly(floor), readonly(floorBottom), readonly(backgroundHeight), readonly(contentWidth), line,
    line1, line2, isJumpLine, leftBorder, rightBorder, isCheckLeftBorder, isCheckRightBorder, readonly(powerScale),
    formatPower, readonly(randMathNum), readonly(MIN_JUMP_FIRE), readonly(gravity), force, addPerson, addMoster,
    addGameSprite, removeGameSprite, addProp, removeProp, getChildByGameSpriteName, flushDepth, flushShadows,
    checkWorldBorder, worldSprites, persons, mosters, hitCheck, shadowSp, floorSp, mosterSp2, mosterSp, shadowT,
    shadowT2);

Value runningWorld;
Value& QWorld::instance = runningWorld;
static const Statics statics(Lifetime::Restart, runningWorld);

void QWorld::construct(const Value& libraryOrName, const Text& clip, bool)
{
    for (Ref<Sprite>* layer : { &shadowSp, &floorSp, &mosterSp2, &mosterSp })
        addChild(*layer = make<Sprite>());
    shadowSp->touchable(false);
    if (const Class* kind = Class::named("GameHitCheck"))
        hitCheck = kind->create({ this });
    setMovieObject(libraryOrName, clip);
    instance = this;
    addEventListener(Event::ADDED_TO_STAGE, bind<&QWorld::onStage>(this));
}

void QWorld::onStage()
{
    removeEventListener(Event::ADDED_TO_STAGE, bind<&QWorld::onStage>(this));
    const Ref<Stage> shown = stage();
    if (std::isnan(m_width))
        width(shown->stageWidth);
    if (std::isnan(m_height))
        height(shown->stageHeight);
    if (Util::powerScale == 1)
        Util::powerScale = shown->stageHeight / 1536;
}

void QWorld::setMovieObject(const Value& libraryOrName, const Text& clip)
{
    libObj = QAssetManager::libraryOf(libraryOrName);
    mcName = clip ? clip : Text("root");
    mcObj = libObj["mcObjs"][mcName];
    layOut();
}

void QWorld::width(double width)
{
    m_width = width;
    layOut();
}

void QWorld::height(double height)
{
    m_height = height;
    layOut();
}

double QWorld::contentWidth() const { return mcObj["screenW"].number() * m_scale; }

void QWorld::layOut()
{
    if (std::isnan(m_width) || std::isnan(m_height) || mcObj.isAbsent())
        return;
    m_scale = m_height / mcObj["screenH"].number();
    m_floor = line = line2 = mcObj["floor"].number() * m_scale;
    m_floorBottom = line1 = m_floor + mcObj["floorHeight"].number() * m_scale;
    if (std::isnan(leftBorder))
        leftBorder = 0;
    if (std::isnan(rightBorder))
        rightBorder = contentWidth();
}

// Who lives in it

void QWorld::addPerson(const Ref<WorldSprite>& person, int place, bool isFlushDepth)
{
    persons->add(person);
    addGameSprite(person, place, isFlushDepth);
    flushShadows(10);
}

void QWorld::addMoster(const Ref<WorldSprite>& monster, int place, bool isFlushDepth)
{
    mosters->add(monster);
    addGameSprite(monster, place, isFlushDepth);
    flushShadows(10);
}

void QWorld::addGameSprite(const Ref<WorldSprite>& sprite, int place, bool isFlushDepth)
{
    const int chosen = isJumpLine ? place : 1;
    sprite->y(!isJumpLine ? line : chosen == 1 ? line1 : line2);
    sprite->world(this);
    sprite->line(chosen);
    worldSprites->add(sprite);
    if (isFlushDepth)
        flushDepth(100);
}

void QWorld::removeGameSprite(const Ref<WorldSprite>& sprite)
{
    worldSprites->remove(sprite);
    mosters->remove(sprite);
    if (persons->remove(sprite))
        dispatchEventWith(EVENT_REMOVE_PERSON);
}

void QWorld::addProp(const Ref<WorldSprite>& prop)
{
    removeProp(prop);
    m_props->add(prop);
}

void QWorld::removeProp(const Ref<WorldSprite>& prop) { m_props->remove(prop); }

Ref<DisplayObject> QWorld::getChildByGameSpriteName(const Text& name) const
{
    for (auto person = persons->items.rbegin(); person != persons->items.rend(); ++person)
        if (auto* found = person->as<DisplayObject>(); found && found->name == name)
            return found;
    const Ref<DisplayObject> near = mosterSp->getChildByName(name);
    return near ? near : mosterSp2->getChildByName(name);
}

// Many sprites may ask in one frame: they get one flush.
static bool isLater(int& timer, double delay, const Function& flush)
{
    const Ref<QSetTimeout> clock = QSetTimeout::getInstance();
    if (delay > 0) {
        if (timer == 0)
            timer = clock->setTimeout(flush, delay, {});
        return true;
    }
    clock->clearTimeout(std::exchange(timer, 0));
    return false;
}

void QWorld::flushDepth(double delay)
{
    if (isLater(m_depthTimer, delay, whileAlive(this, [this] { flushDepth(); })))
        return;
    // Who is nearer comes first. Those on one line keep the order in which they came.
    std::ranges::stable_sort(worldSprites->items,
        [](const Value& one, const Value& other) { return one.as<WorldSprite>()->y() > other.as<WorldSprite>()->y(); });
    const std::vector<Value> all = worldSprites->items;
    for (auto sprite = all.rbegin(); sprite != all.rend(); ++sprite)
        (sprite->as<WorldSprite>()->line() == 1 ? mosterSp : mosterSp2)->addChild(sprite->as<WorldSprite>());
    for (auto sprite = all.rbegin(); sprite != all.rend(); ++sprite)
        sprite->as<WorldSprite>()->flushBindDisplay();
    checkWorldBorder();
}

void QWorld::flushShadows(double delay)
{
    if (!shadowT || isLater(m_shadowTimer, delay, whileAlive(this, [this] { flushShadows(); })))
        return;
    for (const Ref<List>& some : { mosters, persons })
        for (const Value& sprite : std::vector<Value>(some->items))
            sprite.as<WorldSprite>()->flushShadowImg();
}

void QWorld::checkWorldBorder()
{
    const std::vector<Value> all = persons->items;
    for (auto person = all.rbegin(); person != all.rend(); ++person) {
        person->as<WorldSprite>()->checkBorderWorld();
        person->as<WorldSprite>()->checkWorldBorder();
    }
}

void QWorld::dispose()
{
    if (isRetired())
        return;
    if (instance == this)
        instance = {};
    dispatchEventWith(EVENT_DISPOSE);
    Sprite::dispose();
    retire();
}
