// A button of the classic list: frame 1 at rest, 2 pressed, 3 paused.

#pragma once

#include "display/container.h"
#include "ui/MyView/BTN_Virtual.h"
#include "ui/classic/MyMouseEvent.h"

class BTN_Original final : public Sprite {
public:
    void construct(const Ref<DisplayObject>& clip); // Takes its place.
    void destroyF();

    // A tap calls press, release and click; leaving the button calls release. They get the value, unless it is null.
    void initTouch(const Function& down, const Function& up, const Function& click, const Value& value = nullptr);
    void removeTouch();
    void setFrame(int frame);
    bool checkIn(double x, double y) const; // Takes the parent's coordinates.
    bool pause() const { return m_isPaused; }
    void pause(bool);
    void setAuto清理(); // Makes it go when it leaves the stage.
    void change按钮区域(const Ref<BTN_Virtual>& area) { m_area = area; }
    Value getValue(const Text& name) { return Value(this)[name]; }

    bool can滑入 = true; // A pressed pointer that comes back presses it again.

private:
    void onDown();
    void onMove(const Ref<MouseEvent>&);
    void onUp(const Ref<MouseEvent>&);
    void tell(const Function&) const;
    bool isShut() const { return m_isPaused || !visible(); }

    Ref<DisplayObject> m_clip;
    Ref<BTN_Virtual> m_area;
    Ref<MyMouseEvent> m_tracker;
    Function m_down, m_up, m_click;
    Value m_value;
    int m_frame = 0;
    bool m_isPaused = false;
};

template <>
Class& classOf<BTN_Original>();
