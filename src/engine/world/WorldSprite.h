// Whoever lives in a world, as the world and its effects see him. QGameSprite is the one that does.

#pragma once

#include "engine/movie/QGameMovieClip.h"
#include "engine/world/InterfaceWorldFloorDisplay.h"

class WorldSprite : public QGameMovieClip, public InterfaceWorldFloorDisplay {
public:
    static constexpr const char* EVENT_SPRITE_MOVE_LISTENER = "spriteMoveListener"; // He moved, or rose or fell.
    static constexpr const char* EVENT_TURN_DIRECTION = "turnDirection";

    static inline bool isDebugArea = false; // Draws all areas as coloured boxes.

    virtual bool isPerson() const { return false; }

    // --- Place

    using InterfaceWorldFloorDisplay::world;
    virtual void world(const Ref<QWorld>&) = 0; // Joins the world; it tells his line next.
    virtual int line() const = 0;
    virtual void line(int) = 0; // 1 is the near one. His `y` becomes that line's.
    virtual double superY() const = 0; // Where he is drawn: his `y` and how far he is off the floor.
    virtual void moveToX(double x, double time = 1, const Value& user = nullptr) = 0;
    virtual void checkBorderWorld() = 0; // The world's borders have moved, and may push him.
    // Looks which of the scene's areas he is in, and how far he must move to leave those that push.
    virtual double checkWorldBorder(const Value& areas = nullptr, double srcX = -1) = 0;
    virtual void onAreaIn(const Value& area, bool isInside) = 0;

    // --- Size, in the world's units

    virtual double getAreaHeight() const = 0; // That of his body's area.
    virtual double getTop() const = 0; // What the camera keeps in view when he jumps.
    double icoY = 0; // Where his head's mark lies, from his head.

    // --- Camera

    virtual void follow(double speed = 0.2) = 0;
    virtual void stopFollow() = 0;
    bool isCameraFollow = false; // The camera follows him
    bool isFollowCamera = true; // unless he has asked it to wait.
    bool isCameraModify = false; // A frame of his has zoomed the camera.

    // --- Flight, which goes on while his clip stands

    virtual bool isThrown() const = 0;
    virtual void holdThrow() = 0;
    virtual void resumeThrow() = 0;
    Ref<Object> setStopObj; // The hit effect that holds him; only hit effects use it.

    // --- Shadows

    virtual void flushShadowImg() = 0;
    virtual void flushShadowPosition() = 0;

    // Listeners that go over to whoever takes his place.
    virtual void addEventListener2(const Text& type, const Function& listener) = 0;
    virtual void removeEventListener2(const Text& type, const Function& listener) = 0;
};

template <>
Class& classOf<WorldSprite>();

// Calls for each sprite of a list, the last one first. Whoever is called may change the list.
template <class Action>
void forSprites(const Ref<List>& sprites, const Action& action)
{
    const std::vector<Value> all = sprites->items;
    for (auto sprite = all.rbegin(); sprite != all.rend(); ++sprite)
        if (auto* one = sprite->as<WorldSprite>())
            action(*one);
}
