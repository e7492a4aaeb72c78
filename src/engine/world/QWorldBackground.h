// One layer of a scene: a clip, a picture or an emitter, that the camera passes at a speed of its own. What its clip
// marks (areas, lights, points) it hands to the world.
//
// Its name asks for more: "粒子_" is an emitter, "横向平铺" a picture that lies side by side with itself, "flatten_" a
// clip that stands still.

#pragma once

#include "display/animation_clock.h"
#include "display/container.h"
#include "engine/world/LayerAreas.h"

class QDisplacementMapFilter;
class QMovieClip;

class QWorldBackground final : public Sprite, public Animated {
public:
    static constexpr double none = std::numeric_limits<double>::quiet_NaN();

    QWorldBackground();
    ~QWorldBackground() override;
    void construct(const Value& library, const Value& entry, const Ref<QWorld>& world);
    void dispose() override;

    // --- Place

    using Sprite::y;
    double y() const override { return m_y; } // Without what the camera and shakes add.
    void y(double) override;
    double shakeY() const { return m_shake; }
    void shakeY(double);
    // The view's size, the width of the floor and the layer's share of the camera's rise, in the layer's units.
    void resize(double width, double height, double floorWidth, double moveYScale);
    void updateCameraX(double zoom, double offset);
    void updateX(double offset = none); // None: the last one again.
    void updateYScale(double zoomedOut = none, double risen = none);
    void updateY(double risen, double zoomedOut);
    // The width by which the camera's way is measured, and how far the layer sinks for a unit of zoom.
    double getMoveWidth() const { return m_moveWidth; }
    void setMoveWidth(double);
    double getMoveHeight() const { return m_sinks; }
    void setMoveHeight(double);
    using Sprite::width;
    double width() const override { return m_moveWidth; }
    double max_width = 0; // The floor's
    double moveXScale = 1; // The share of the camera's way that it makes.
    double moveYScale = 0;
    bool isFloorMax = false; // It sinks with the floor when the camera rises, and not with the zoom.
    double loopH = 0; // How far an endless strip moves in a frame;
    Ref<DisplayObject> loopSp; // the world makes it.
    double xp = 0, yp = 0; // How far it moves by itself in each frame.
    void advanceTime(double seconds) override;

    // --- What it shows

    unsigned color() const override { return m_color; }
    void color(unsigned) override;
    void stop();
    void play();
    bool isLoop() const; // Whether its clips begin again.
    void isLoop(bool);
    Ref<Map> areaObject() const { return m_areas.all(); } // Areas by their ids.
    Text scriptName;
    Value op;

private:
    void showContent();
    void showClip(const Ref<QMovieClip>&);
    Ref<DisplayObject> picture() const;
    void place();
    void readScript(const Value& script);
    void moveByItself();
    void onNamed(const Ref<Event>&);
    void placeY();
    std::vector<Ref<QMovieClip>> clips() const;

    Ref<QWorld> m_world;
    Value m_library;
    Text m_link;
    Value m_record;
    Ref<DisplayObject> m_content; // Null if the library has none.
    Ref<Sprite> m_strip; // What moves by itself,
    double m_tile = 0; // and after how much it looks the same again; 0 if never.
    LayerAreas m_areas;
    Ref<QDisplacementMapFilter> m_water;
    bool m_isStill = true;
    unsigned m_color = 0xFFFFFF;
    double m_moveWidth = none;
    double m_sinks = 0;
    Point m_view;
    double m_zoom = 1, m_offset = 0;
    bool m_moves = false;
    double m_y = 0, m_shake = 0, m_sunk = 0;
    double m_zoomedOut = 0, m_risen = 0;
};

template <>
Class& classOf<QWorldBackground>();
