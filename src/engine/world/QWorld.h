// The engine's side view: a scene of layers, with a band of floor on which sprites walk, jump and fight. Whoever stands
// in front hides who stands behind.
//
//     const Ref<QWorld> world = make<QWorld>("World");
//     Config::NowGpu->stage->addChild(world);
//     world->addPerson(hero);
//     hero->follow();
//
// Each of its parts has a header of its own; scripts and sprites find all of their members here.

#pragma once

#include "display/quad.h"
#include "engine/world/FloorSprite.h"
#include "engine/world/QWorldContent.h"
#include "engine/world/WorldAreas.h"
#include "engine/world/WorldCamera.h"
#include "engine/world/WorldEffects.h"
#include "engine/world/WorldLights.h"
#include "engine/world/WorldSounds.h"
#include "engine/world/WorldTouch.h"

class QBackground;
class WorldSprite;

class QWorld final : public Sprite,
                     public WorldCamera,
                     public WorldAreas,
                     public WorldTouch,
                     public WorldLights,
                     public WorldSounds,
                     public WorldEffects {
public:
    static constexpr const char* EVENT_REMOVE_PERSON = "EVENT_REMOVE_PERSON";
    static constexpr const char* EVENT_DISPOSE = "EVENT_DISPOSE";
    static constexpr const char* EVENT_CLICK_FLOOR = "clickFloor"; // Free for whoever uses the world, like the next.
    static constexpr const char* EVENT_LIGHT = "qLight";
    using WorldCamera::none;

    static Value& instance; // The world that was made last, or absent.

    QWorld();
    ~QWorld() override;
    void construct(const Value& libraryOrName, const Text& mcName = nullptr, bool = true);
    void setMovieObject(const Value& libraryOrName, const Text& mcName = nullptr); // Another scene.
    void dispose() override;

    Value libObj; // The scene: a clip of a library
    Text mcName;
    Value mcObj; // and its record.

    // --- Measures. The scene is scaled so that its screen is as high as the world.

    double width() const override { return m_width; }
    void width(double) override;
    double height() const override { return m_height; }
    void height(double) override;
    double bgScale() const { return m_scale; }
    double floor() const { return m_floor; } // The upper edge of the floor's band.
    double floorHeight() const { return m_floorBottom - m_floor; }
    double floorBottom() const { return m_floorBottom; }
    double floorWidth = 0; // In the scene's own units.
    double positionBgX = 0;
    double stageHeight = 0; // The height that the camera may show,
    double stageUp() const { return m_stageUp; } // and how much of it lies above the screen.
    double backgroundWidth() const { return floorWidth * m_scale; }
    double backgroundHeight() const { return stageHeight; }
    double contentWidth() const { return m_contentWidth; }
    double contentHeight() const { return m_height; }
    double line = 0; // The place of who stands in a world with one line;
    double line1 = 0; // of who stands near, in one with two,
    double line2 = 0; // and of who stands far.
    bool isJumpLine = true; // There are two lines.
    double leftBorder = none; // Sprites stay between these.
    double rightBorder = none;
    bool isCheckLeftBorder = true;
    bool isCheckRightBorder = true;

    static constexpr double usualHeight = 1536; // The screen's for which distances and forces are given.
    double powerScale() const { return m_height / usualHeight; }
    double formatPower(double n) const { return std::isnan(n) ? 0 : n * powerScale(); }
    double randMathNum() const { return 200 * powerScale(); }
    double MIN_JUMP_FIRE() const { return -400 * powerScale(); }
    double gravity() const { return powerScale(); }
    double force = 0;

    // --- Who lives in it

    void addPerson(const Ref<WorldSprite>&, int line = 1, bool isFlushDepth = true);
    void addMoster(const Ref<WorldSprite>&, int line = 1, bool isFlushDepth = true);
    void addGameSprite(const Ref<WorldSprite>&, int line = 1, bool isFlushDepth = true);
    void removeGameSprite(const Ref<WorldSprite>&);
    void addProp(const Ref<WorldSprite>&);
    void removeProp(const Ref<WorldSprite>&);
    Ref<DisplayObject> getChildByGameSpriteName(const Text& name) const;
    void flushDepth(double delay = 0); // Milliseconds of the engine's clock, as for shadows.
    void flushShadows(double delay = 0);
    void checkWorldBorder();
    bool flushDepthEnable = true; // False: everybody stays where he is in the order.

    Ref<List> worldSprites = list();
    Ref<List> persons = list();
    Ref<List> mosters = list();
    Ref<Object> hitCheck; // The GameHitCheck that finds who strikes whom.

    // --- Layers, from the back. They lie in `zwc`, which the camera moves.

    Ref<QBackground> bgSp;
    Ref<FloorSprite> shadowSp, floorSp; // Shadows; what lies on the floor.
    Ref<FloorSprite> mosterSp2, mosterSp; // Who stands far, and who stands near.
    Ref<QBackground> fBgSp; // What of the scene lies before them; null if nothing does.
    Ref<Container> getTopSp(); // Icons, lights and bubbles.
    Ref<Container> getMiddleBackgroundSp(); // Lies on the layer that is farthest away.

    Ref<Texture> shadowT, shadowT2;
    void setShadowTexture(const Ref<Texture>& round, const Ref<Texture>& second); // Null: the one before stays.

    void setClickLib(const Value&, const Function&) { }

private:
    void onStage();
    void onFrame();
    void onEffects(const Value& library);
    void addLayer(const Value& entry);
    void layOut();
    void makeLoops();
    void showFloor(); // For who looks for faults.
    void putOnLine(const Ref<WorldSprite>&, int line);

    double m_width = none, m_height = none;
    double m_scale = 1;
    double m_floor = 0, m_floorBottom = 0;
    double m_stageUp = 0, m_contentWidth = 0;
    Ref<List> m_joined = list(); // All sprites, in the order in which they came.
    Ref<List> m_props = list();
    int m_depthTimer = 0; // The number of the pending call, 0 without one.
    int m_shadowTimer = 0;
    Ref<Quad> m_touchQuad;
    Ref<FloorSprite> m_topSp;
    Ref<Sprite> m_middleSp;
    Ref<Quad> m_shownFloor;
};

template <>
Class& classOf<QWorld>();
