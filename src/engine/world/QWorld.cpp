#include "engine/world/QWorld.h"

#include "display/stage.h"
#include "engine/assets/QAssetManager.h"
#include "engine/base/QSetTimeout.h"
#include "engine/base/Util.h"
#include "engine/base/running_world.h"
#include "engine/base/tell.h"
#include "engine/world/FloorSprite.h"
#include "engine/world/MutilePersonCamera.h"
#include "engine/world/QBackground.h"
#include "engine/world/QWorldContent.h"
#include "engine/world/StageLight.h"
#include "engine/world/WorldSprite.h"
#include "engine/world/effects/Dust.h"
#include "engine/world/effects/HitTextEffect.h"
#include "engine/world/effects/LoopDisplayLogic.h"
#include "object/serial.h"
#include "object/statics.h"
#include "shell/warn.h"

REFLECT(QWorld, Sprite, EVENT_CAMERA_MOVE, EVENT_CAMERA_SCALE, EVENT_REMOVE_AREA, EVENT_IN, EVENT_REMOVE_PERSON,
    EVENT_DISPOSE, EVENT_CLICK_FLOOR, EVENT_LIGHT, instance, setMovieObject, libObj, mcName, mcObj,
    // Measures
    readonly(bgScale), readonly(floor), readonly(floorHeight), readonly(floorBottom), floorWidth, positionBgX,
    stageHeight, readonly(stageUp), readonly(backgroundWidth), readonly(backgroundHeight), readonly(contentWidth),
    readonly(contentHeight), line, line1, line2, isJumpLine, leftBorder, rightBorder, isCheckLeftBorder,
    isCheckRightBorder, readonly(powerScale), formatPower, readonly(randMathNum), readonly(MIN_JUMP_FIRE),
    readonly(gravity), force,
    // Sprites and layers
    addPerson, addMoster, addGameSprite, removeGameSprite, addProp, removeProp, getChildByGameSpriteName, flushDepth,
    flushShadows, checkWorldBorder, flushDepthEnable, worldSprites, persons, mosters, hitCheck, bgSp, shadowSp, floorSp,
    mosterSp2, mosterSp, fBgSp, getTopSp, getMiddleBackgroundSp, shadowT, shadowT2, setShadowTexture, setClickLib,
    // Camera
    cl, zwc, moveTo, cameraMoveTo, cameraMoveToP, cameraDeviation, isCameraIn, cameraScale, cameraScale2,
    cameraScaleFromHeight, cameraScaleLock, checkScale, getCameraScale, getSrcCamerScale, setSrcCamerScale,
    setMinCamerHeight, backCamerScale, delayBackCamera, addFollowCameraDisplay, removeFollowCameraDisplay,
    removeAllFollowCameraDisplay, getIsMainFollow, flushCamera, followDisplay, addCheckCamera, removeCheckCamera,
    checkCameraScale, getCameraObj, gotoCamera, gotoCameraObj, cameraBack, cameraUnlock, isLockCurrCamera,
    gotoCameraBorder, gotoBorderObj, addAutoCameraScale, removeAutoCameraScale, addAllAutoCameraScale,
    removeAllAutoCameraScale, addAutoCameraListener, removeAutoCameraListener,
    // Areas and touches
    areaBorders, addBorderAreaObject, getAreaBorderObjectById, removeArea, setAreaState, updateBorderObject, checkIco,
    addBgAreaPoint, getBgAreaPoint, addDisplayName, getDisplayByName, addBackageFlatten, getBackageFlatten,
    addTouchDisplay, getTouchDisplay, removeTouchDisplay, addTouchGameSprite, removeTouchGameSprite, touchHandle,
    setTouchPoint,
    // Lights, sounds, effects
    lightV, addLight, removeLight, removeLightByName, lightType, slight, lightShadowV, checkLightShadow,
    getLightShadowById, removeLightShadow, flushShadowPosition, modifyAroundSoundObj, addFloorSoundArea, playFloorSound,
    he, showEffectText, soundWave, shake, shakeScale, showStageTip, fanxiang, getStageRect);

// Whoever has shown the scene as a clip has turned its layers into frames.
static Ref<List> layersOf(const Value& scene)
{
    if (const Ref<List> layers = scene["layers"].as<List>())
        return layers;
    const Ref<List> layers = list();
    if (const auto* shown = scene["frameLayer"][0]["frame"].as<List>())
        for (const Value& keyframe : shown->items)
            if (const Value layer = deepCopy(keyframe); !layer.isAbsent()) {
                layer.set("cx", -layer["cx"].number());
                layer.set("cy", -layer["cy"].number());
                layers->add(list({ layer }));
            }
    return layers;
}

Value runningWorld;
Value& QWorld::instance = runningWorld;
static const Statics statics(Lifetime::Restart, runningWorld);

QWorld::QWorld()
    : WorldCamera(*this),
      WorldAreas(*this),
      WorldTouch(*this),
      WorldLights(*this),
      WorldSounds(*this),
      WorldEffects(*this)
{
}
QWorld::~QWorld() = default;

void QWorld::construct(const Value& libraryOrName, const Text& clip, bool)
{
    zwc = make<QWorldContent>();
    addChild(zwc);
    m_touchQuad = make<Quad>();
    m_touchQuad->name = "touchQuad";
    m_touchQuad->alpha(0);
    bgSp = make<QBackground>();
    shadowSp = make<FloorSprite>();
    shadowSp->touchable(false);
    floorSp = make<FloorSprite>();
    mosterSp2 = make<FloorSprite>(true);
    mosterSp = make<FloorSprite>(true);
    for (const Ref<DisplayObject>& layer :
        std::initializer_list<Ref<DisplayObject>>{ m_touchQuad, bgSp, shadowSp, floorSp, mosterSp2, mosterSp })
        zwc->addChild(layer);
    QAssetManager::getInstance()->addLoad(
        "effect.qmc", "other", bind<&QWorld::onEffects>(this), nullptr, nullptr, "/res", false, 1);
    beginEffects();
    beginSounds();
    if (const Class* kind = Class::named("GameHitCheck"))
        hitCheck = kind->create({ Ref(this) });
    setMovieObject(libraryOrName, clip);
    instance = Ref(this);
    addEventListener(Event::ADDED_TO_STAGE, bind<&QWorld::onStage>(this));
    addEventListener(Event::ENTER_FRAME, bind<&QWorld::onFrame>(this));
    addEventListener(Event::REMOVED_FROM_STAGE, whileAlive(this, [this] { silence(); }));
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
        Util::powerScale = shown->stageHeight / usualHeight;
}

// What happened in a frame is told once, at its end: the clocks stand still while it lasts.
void QWorld::onFrame()
{
    const bool hasMoved = tellMoves();
    if (hasMoved)
        Dust::checkDust();
    flushLights(hasMoved);
    flushSounds();
}

void QWorld::setMovieObject(const Value& libraryOrName, const Text& clip)
{
    if (isRetired())
        return;
    libObj = QAssetManager::libraryOf(libraryOrName);
    mcName = clip ? clip : Text("root");
    mcObj = libObj["mcObjs"][mcName];
    if (mcObj.isAbsent())
        warn({ "There is no scene", mcName });
    forgetScene();
    clearAreas();
    clearLights();
    clearSounds();
    leftBorder = rightBorder = none;
    for (const Ref<QBackground>& layers : { bgSp, fBgSp })
        if (layers)
            layers->removeChildren(0, -1, true);
    m_middleSp = nullptr;
    const Ref<List> layers = layersOf(mcObj);
    for (const Value& entry : layers->items)
        addLayer(entry);
    layOut();
    beginScene();
    if (slight)
        slight->readScene();
}

void QWorld::addLayer(const Value& entry)
{
    const Ref<QWorldBackground> layer = make<QWorldBackground>(libObj, entry, Ref(this));
    const bool isBefore = layer->name.contains("前景");
    if (isBefore && !fBgSp)
        zwc->addChildAt(fBgSp = make<QBackground>(), zwc->getChildIndex(mosterSp) + 1);
    (isBefore ? fBgSp : bgSp)->addChild(layer);
    if (layer->name.contains("_stop"))
        layer->stop();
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

void QWorld::layOut()
{
    if (std::isnan(m_width) || std::isnan(m_height) || mcObj.isAbsent())
        return;
    const auto measure = [&](const char* key, double otherwise) {
        const double value = mcObj[key].number();
        return value > 0 ? value : otherwise;
    };
    m_scale = m_height / measure("screenH", m_height);
    const double up = mcObj["screenY"].isAbsent() ? 0 : mcObj["screenY"].number() * m_scale;
    m_floor = line = line2 = measure("floor", m_height / m_scale) * m_scale - up;
    m_floorBottom = line1 = m_floor + measure("floorHeight", 0) * m_scale;
    m_contentWidth = measure("screenW", m_width / m_scale) * m_scale;
    floorWidth = measure("floorWidth", 0);
    if (floorWidth == 0) // The widest layer is the floor's. Copies that lie beside a layer don't count.
        for (const Ref<QWorldBackground>& layer : bgSp->layers())
            floorWidth = std::max(floorWidth, layer->getMoveWidth());
    const bool isTall = mcObj.has("stageY");
    m_stageUp = isTall ? -(mcObj["stageY"].number() * m_scale - up) : 0;
    stageHeight = isTall ? std::max(measure("stageHeight", 0) * m_scale, m_height) : m_height;
    for (const Ref<QBackground>& layers : { bgSp, fBgSp })
        if (layers) {
            layers->scale(m_scale);
            layers->y(-up);
            layers->resize(m_width, m_height, floorWidth);
        }
    m_touchQuad->place(0, -m_stageUp, backgroundWidth(), stageHeight, 0, 0);
    zwc->floorScale = bgSp->floorScale;
    makeLoops();
    showFloor();
    forSprites(worldSprites, [&](WorldSprite& sprite) { putOnLine(&sprite, sprite.line()); }); // On the new floor.
    fitCamera(m_contentWidth, m_stageUp);
    cameraBack();
    if (std::isnan(leftBorder)) { // The scene's screen lies outside of it.
        leftBorder = 0;
        rightBorder = m_contentWidth;
    }
}

void QWorld::showFloor()
{
    if (const Ref<Quad> former = std::exchange(m_shownFloor, nullptr))
        former->dispose();
    if (!WorldSprite::isDebugArea)
        return;
    m_shownFloor = make<Quad>(backgroundWidth(), floorHeight(), 0x00FFFF);
    m_shownFloor->alpha(0.5);
    m_shownFloor->y(m_floor);
    floorSp->addChildAt(m_shownFloor, 0);
}

// What drifts without end lies side by side with itself.
void QWorld::makeLoops()
{
    for (const Ref<QWorldBackground>& layer : bgSp->layers())
        if (layer->loopH != 0 && !layer->loopSp && layer->numChildren() > 0)
            try {
                const Ref<DisplayObject> picture = layer->getChildAt(0);
                const Ref<LoopDisplayLogic> strip
                    = make<LoopDisplayLogic>(picture, m_contentWidth / m_scale, layer->loopH * m_scale);
                layer->removeChild(picture, true);
                layer->addChild(strip);
                layer->loopSp = strip;
            } catch (const Error& error) { // It stays as it is.
                warn({ layer->name, error.what() });
                layer->loopH = 0;
            }
}

Ref<Container> QWorld::getTopSp()
{
    if (!m_topSp)
        zwc->addChild(m_topSp = make<FloorSprite>());
    return m_topSp;
}

Ref<Container> QWorld::getMiddleBackgroundSp()
{
    if (!m_middleSp)
        bgSp->addChildAt(m_middleSp = make<Sprite>(), 1);
    return m_middleSp;
}

void QWorld::onEffects(const Value& library)
{
    const Ref<QAssetManager> loader = QAssetManager::getInstance();
    setShadowTexture(loader->getLibTexture(library, "阴影"), loader->getLibTexture(library, "阴影2"));
    flushShadows();
    Dust::checkDust();
}

void QWorld::setShadowTexture(const Ref<Texture>& round, const Ref<Texture>& second)
{
    shadowT = round ? round : shadowT;
    shadowT2 = second ? second : shadowT2;
}

// Who lives in it

static void addOnce(const Ref<List>& list, const Ref<WorldSprite>& sprite)
{
    if (list->indexOf(sprite) < 0)
        list->add(sprite);
}

void QWorld::addPerson(const Ref<WorldSprite>& person, int place, bool isFlushDepth)
{
    addGameSprite(person, place, isFlushDepth);
    addOnce(persons, person);
    flushShadows(10);
}

void QWorld::addMoster(const Ref<WorldSprite>& monster, int place, bool isFlushDepth)
{
    addGameSprite(monster, place, isFlushDepth);
    addOnce(mosters, monster);
    flushShadows(10);
}

void QWorld::putOnLine(const Ref<WorldSprite>& sprite, int wanted)
{
    const int chosen = isJumpLine ? wanted : 1;
    sprite->y(!isJumpLine ? line : chosen == 1 ? line1 : line2);
    sprite->world(this);
    sprite->line(chosen);
}

void QWorld::addGameSprite(const Ref<WorldSprite>& sprite, int wanted, bool isFlushDepth)
{
    putOnLine(sprite, wanted);
    addOnce(worldSprites, sprite);
    addOnce(m_joined, sprite);
    if (isFlushDepth)
        flushDepth(100);
}

void QWorld::removeGameSprite(const Ref<WorldSprite>& sprite)
{
    for (const Ref<List>& list : { worldSprites, m_joined, mosters })
        list->remove(sprite);
    if (persons->remove(sprite))
        dispatchEventWith(EVENT_REMOVE_PERSON);
}

void QWorld::addProp(const Ref<WorldSprite>& prop) { addOnce(m_props, prop); }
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
    if (flushDepthEnable) { // Who is nearer comes first. Those on one line keep the order in which they came.
        worldSprites->items = m_joined->items;
        std::ranges::stable_sort(
            worldSprites->items, std::greater(), [](const Value& sprite) { return sprite.as<WorldSprite>()->y(); });
    }
    forSprites(
        worldSprites, [&](WorldSprite& sprite) { (sprite.line() == 1 ? mosterSp : mosterSp2)->addChild(&sprite); });
    forSprites(worldSprites, [](WorldSprite& sprite) { sprite.flushBindDisplay(); });
    checkWorldBorder();
}

void QWorld::flushShadows(double delay)
{
    if (!shadowT || isLater(m_shadowTimer, delay, whileAlive(this, [this] { flushShadows(); })))
        return;
    for (const Ref<List>& some : { mosters, persons })
        forSprites(some, [](WorldSprite& sprite) { sprite.flushShadowImg(); });
}

void QWorld::checkWorldBorder()
{
    for (const Ref<QWorldBackground>& layer : bgSp->layers())
        layer->updateX();
    leaveClosedAreas();
    forSprites(persons, [](WorldSprite& person) {
        person.checkBorderWorld();
        person.checkWorldBorder();
    });
}

void QWorld::dispose()
{
    if (isRetired())
        return;
    const Ref<QWorld> kept = this;
    retire(); // Whoever hears of it and disposes of it himself comes too late.
    disposeSounds();
    disposeLights();
    clearAreas();
    disposeEffects();
    disposeCamera();
    disposeTouch();
    if (instance == this)
        instance = {};
    // An error of those who hear of it keeps nothing alive.
    tell([this] { dispatchEventWith(EVENT_DISPOSE); }, {});
    tell([this] { Sprite::dispose(); }, {});
    for (const Ref<List>& some : { worldSprites, m_props }) // Some may not be in a layer.
        forSprites(some, [](WorldSprite& sprite) { tell([&] { sprite.dispose(); }, {}); });
    m_joined->items.clear();
}
