// Follows the pointer on an object of the classic list: press, release, click and slide. Positions are in pixels.

#pragma once

#include "display/touch_event.h"

#include <optional>

class MyMouseEvent final : public Object {
public:
    // Keeps the pointer's events from whatever lies behind the object.
    static void keep(const Ref<DisplayObject>& object);

    void construct(const Ref<DisplayObject>& target); // The target's children get no events of their own.
    void destroyF();

    // "点击", "down事件", "up事件", "move事件": a callback that gets the event; the last two also come without one,
    // when the pointer leaves. "滑动": one that gets reports as those of MyMouseEventGpu. "停止本次滑动", "暂停".
    void setValue(const Text& key, const Value& value = nullptr);

    Text type冒泡; // "无": other listeners get none of the events.
    int MinMove = 5; // The way beyond which a press slides.
    Point GlobalXY;
    Point LocalXY;

private:
    struct Click {
        bool down = false;
        Function fun;
        static constexpr int farthest = 20; // The way beyond which a slide is no click.
    };
    struct Slide {
        bool 开始移动 = false;
        int 开始移动距离 = 5;
        double 满足滑动速度 = 1;
        Function fun;
        double x速度 = 0, y速度 = 0;
        int 起点x = 0, 起点y = 0, 上次x = 0, 上次y = 0;
    };

    void onPress(const Ref<MouseEvent>&);
    void onMove(const Ref<MouseEvent>&);
    void onRelease(const Ref<MouseEvent>&);
    void onRollOut();
    void onStageRelease();
    void end(const Ref<MouseEvent>&);
    void stop(const Ref<MouseEvent>&) const;
    void listen(bool listens);

    Ref<DisplayObject> m_target;
    bool m_isPaused = false;
    bool m_isDown = false;
    Function m_down, m_up, m_move;
    std::optional<Click> m_click;
    std::optional<Slide> m_slide;
};

template <>
Class& classOf<MyMouseEvent>();
