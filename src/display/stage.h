// The display on the device's screen: the GPU list in design units, the classic list in front of it in pixels, and
// above both what the player is typing.

#pragma once

#include "display/animation_clock.h"
#include "display/container.h"
#include "display/overlay.h"
#include "display/painter.h"
#include "display/touch_event.h"

class Device;

// A root. Its children's coordinates are its own units, which `viewport` places on the screen.
class Stage : public Container {
public:
    double stageWidth = 0; // Units
    double stageHeight = 0;
    Rectangle viewport; // Pixels
    unsigned background = 0;

    Matrix toScreen() const;
    // Each way leads from what was touched up to its root, as it was when the finger came down.
    void dispatchTouch(const Ref<Event>&, std::span<const std::vector<Ref<DisplayObject>>> ways);
    double width() const override { return stageWidth; }
    double height() const override { return stageHeight; }
};

// The GPU display. It is made and started by the game, and stands still in the background.
class GpuDisplay final : public EventDispatcher {
public:
    static constexpr const char* ROOT_CREATED = "rootCreated";

    // `rootClass` is created and put on the stage in the first frame after the start.
    void construct(const Value& rootClass, const Rectangle& viewport, double stageWidth, double stageHeight);
    void start();
    void stop(bool suspendsRendering = false); // The clock and the frame events stand still.
    void dispose();

    bool isStarted = false;
    bool isRendering = false;
    bool takesManyFingers = true; // False: takes only the first finger that is down.
    Ref<Stage> stage = make<Stage>();
    Ref<AnimationClock> clock = make<AnimationClock>();
    Ref<DisplayObject> root;
    Rectangle viewPort() const { return stage->viewport; }
    void viewPort(const Rectangle& pixels);

    void frame(double seconds);

private:
    Value m_rootClass;
};

// The device's screen. It takes the device's frames and input to the lists.
class Screen final : public Object {
public:
    static Screen& current(); // Made on first use, for the current device.

    static constexpr const char* ACTIVATE = "activate";
    static constexpr const char* DEACTIVATE = "deactivate";
    static constexpr const char* CONTEXT_LOST = "contextLost"; // Textures restore themselves when they are next drawn.

    // The classic list also hears these, "enterFrame", "resize", the keys and, wherever it happens, the mouse.
    Ref<Stage> classic = make<Stage>();
    Ref<Stage> typing = make<Stage>(); // Texts that are being edited, in pixels.
    Ref<GpuDisplay> gpu;

    void frame();
    void takeTouches(); // Fingers that are down click nothing any more: something has opened over what they press.
    // A window opens. Besides, a tap where the last one was presses nothing in it until it can have been seen.
    void coverTouches();
    void uncoverTouches(); // The window that has just opened shows what lay there before.
    void pressAnew(); // Fingers that are down press what lies there now: what they pressed has gone.
    void loseContext(); // Every GPU object is gone: all are made anew with the next frame.
    void draw(); // Draws everything, whether it changed or not.

    bool isDeveloping = false; // F12 shows and hides what a frame costs.
    void showsCosts(bool);

private:
    void connect(Device&);
    void resize();
    void takeKey(const struct KeyPress&);

    Device* m_device = nullptr;
    std::unique_ptr<class Pointers> m_pointers;
    std::unique_ptr<Painter> m_painter; // The painter of the last drawing.
    double m_lastFrame = 0;
    Ref<Overlay> m_costs; // Null while it is hidden.
    double m_drawingTime = 0; // Milliseconds, since the last frame.
};

template <>
Class& classOf<Stage>();
template <>
Class& classOf<GpuDisplay>();
template <>
Class& classOf<Screen>();
