// Who acts in a world: a figure of an animation library that stands on the floor, walks, jumps and looks one way.
//
//     const Ref<QGameSprite> guard = make<QGameSprite>("Fighter2");
//     guard->isCheckWorldBorder = true;
//     world->addGameSprite(guard);
//     guard->gotoAndPlayLabel("走");
//
// His `y` is his place on the floor, and `jumpY` how far he is off it, negative above: he is drawn at their sum.

#pragma once

#include "engine/sprites/Glide.h"
#include "engine/sprites/QMoveLogic.h"
#include "engine/world/QWorld.h"
#include "engine/world/WorldSprite.h"

class QGameSprite : public WorldSprite {
public:
    static constexpr const char* className = "QGS";
    static constexpr const char* EVENT_BORDER_TOUCH = "borderTouch"; // The world's border has stopped him.

    // The library, or its name, has to be there.
    void construct(const Value& libObj, const Text& mcName = nullptr, double scale_ = 1, bool delayInit = false,
        bool isInSkel = false);
    ~QGameSprite() override;
    void dispose() override;

    // --- What a subclass replaces. Here each does what is right for a plain sprite, which may be nothing.

    virtual void loadMosterID(const Text&) { } // The clip names the fight data that it has.
    virtual void moveHandle(const Ref<Event>&, const Value& move); // The frame moves him: { x, y, moveType }.
    virtual Value getNextFrameMove(); // What the next frame will move him by, or null.
    virtual void enterFrameHandle() { } // A frame is shown, or one of a power sequence is due.
    // Pushes others aside, from where he was. Without `isNowCheck` it may wait until all have moved.
    virtual void checkBorder(double, bool = false, double = 0.5, const Ref<QGameSprite>& = nullptr) { }
    virtual void onFall() { } // He rises no more.
    virtual void onTouchFloor() { jumpY(0); }
    // Besides: construct, dispose, play, gotoAndPlayLabel, moveToX, jumpY, jScale, visible.

    // --- Place

    using WorldSprite::x;
    using WorldSprite::y;
    double y() const override { return m_y; }
    void y(double) override;
    double jumpY() const override { return m_jumpY; }
    virtual void jumpY(double);
    double superY() const override { return m_y + m_jumpY; }
    void superY(double y) { WorldSprite::y(y); } // Draws him there, wherever he stands.
    void moveToX(double x, double time = 1, const Value& user = nullptr) override; // Only on the display of a world.
    void checkBorderWorld() override { QGameSprite::moveToX(x()); }
    void updateMoveX(); // Tells all who go with him that he has moved, or has risen or fallen.
    void updateMoveY();
    bool isCheckWorldBorder = false; // The world's borders hold him.
    bool isStopMove = false;
    Function moveXListener; // (x): true if he may not go there.
    double minJumpY = std::numeric_limits<double>::quiet_NaN(); // Who is so high flies. No number without a world.
    double defaultJumpY = 0; // The height at which his clip is drawn.
    Glide moveYObj; // A way across the floor that he makes besides.

    // --- Facing

    int gameDirection() const override { return m_facing; }
    void turnDirection() override;
    void turnLeft();
    void turnRight();
    int getMCDirection() const { return direction(); }
    int mcDir = 1; // The way his clip is drawn: 1 to the right, -1 to the left.
    int delayDirection = 1; // The way he will look as soon as he can turn.

    // --- World

    Ref<QWorld> world() const override { return m_world; }
    void world(const Ref<QWorld>&) override;
    int line() const override { return m_line; }
    void line(int) override;
    double worldScale = 1; // All sprites of the scene have it on top of their own.

    // --- Size

    using WorldSprite::height;
    using WorldSprite::scale;
    using WorldSprite::scaleX;
    using WorldSprite::width;
    double scale() const override { return m_scale; }
    void scale(double) override;
    void scaleX(double) override;
    double width() const override; // That of the clip's first frame: he grows no wider when he strikes.
    double height() const override;
    double getAreaHeight() const override { return height(); }
    double getTop() const override;
    double srcHalfX = 0; // Half the width of his body, at a scale of 1
    double halfX = 0; // and now.
    double icoX = 0; // The mark above his head, from there; `icoY` is the other half.

    // --- Movement

    void play() override;
    void stop() override;
    void advanceTime(double seconds) override;
    using WorldSprite::timeScale;
    void timeScale(double) override;
    bool isThrown() const override { return zml->isMoveing; }
    void holdThrow() override { zml->stop(); }
    void resumeThrow() override { zml->play(); }
    Ref<QMoveLogic> zml; // Throws him.
    double moveAddR = 0; // How far he has turned in the air.
    Value powerFrameObject; // Frame scripts that follow each other by themselves: by number, and `curr` is the next.

    void follow(double speed = 0.2) override;
    void stopFollow() override;

    double checkWorldBorder(const Value&, double) override { return 0; }
    void onAreaIn(const Value&, bool) override { }
    void flushShadowImg() override { }
    void flushShadowPosition() override { }

    // Whoever takes his place gets the listeners that were registered like this.
    void addEventListener2(const Text& type, const Function& listener) override;
    void removeEventListener2(const Text& type, const Function& listener) override;

    void setMovieObject(const Value& libObj, const Text& mcName = nullptr, double scale_ = 1, bool delayInit = false,
        const Value& set_libScale = 1) override;

    double weight = 0;

private:
    void init();
    void onStage();
    int nextFrameNumber() const;

    Ref<QWorld> m_world;
    int m_line = 1;
    double m_y = 0, m_jumpY = 0;
    int m_facing = 1;
    double m_scale = 1;
    mutable Point m_size; // At a scale of 1; nothing until it is asked for.
    Glide m_glide; // Leads to the next frame.
    int m_glideFrame = -1;
    int m_loadTimer = 0;
    std::vector<std::pair<Text, Function>> m_listeners;
};

template <>
Class& classOf<QGameSprite>();
