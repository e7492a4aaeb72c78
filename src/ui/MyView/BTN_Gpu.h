// A button: wraps a picture or clip in its place, shows the clip's frames for its states and reports touches.
//
// A tap calls press, click and release. A finger that slides off calls release, and press again when it comes back.

#pragma once

#include "display/container.h"
#include "display/touch_event.h"
#include "ui/MyView/BTN_Virtual.h"

class TextField;

class BTN_Gpu : public Sprite {
public:
    static constexpr int FrameNor = 1; // Frames count from 1 here.
    static constexpr int FrameDown = 2;
    static constexpr int FrameSelect = 3; // Shown only when somebody asks for it.
    static constexpr int FramePause = 4;

    void construct(const Value& clip = nullptr);
    void destroyF(); // Happens by itself when it leaves the stage, unless setNoAutoClear() was called.

    // The callbacks get the value, unless it is null.
    void initTouch(const Function& down, const Function& up, const Function& click, const Value& value = nullptr);
    void removeTouch();
    void setFrame(int frame);
    bool pause() const { return m_isPaused; } // Shows frame 4 and takes no touches.
    void pause(bool);
    bool checkIn(double x, double y) const; // Takes the parent's coordinates.
    void setText(const Text& text, const Value& info = nullptr); // info: "w", "h", "size", "color" of the label.
    void set鼠标手势(bool shows) { m_showsHand = shows; } // The mouse is a hand over it.
    void setNoAutoClear();
    void change按钮区域(const Ref<BTN_Virtual>& area) { BtnVir = area; }
    void setEventStop() { m_stopsEvents = true; } // Keeps its touches from all other listeners.
    void keepClicks() { m_keepsClicks = true; } // Keeps only its clicks: what lies behind still slides.
    Value getValue(const Text& name) { return Value(this)[name]; }

    Value MC; // The wrapped object.
    Ref<BTN_Virtual> BtnVir;
    bool can鼠标滑过 = false; // The mouse shows frame 2 without a press.
    bool can滑动 = true; // False: a finger that moves more than Min滑动 ends the press.
    bool needDown跳帧 = true;
    int Min滑动 = 10;

private:
    void onTouch(const Ref<TouchEvent>&);
    void press();
    void release();
    bool isIn(const TouchPoint&) const;
    void tell(const Function&);

    int m_frame = 0;
    Ref<TextField> m_label;
    bool m_isPaused = false;
    bool m_isDown = false;
    bool m_stopsEvents = false;
    bool m_keepsClicks = false;
    bool m_showsHand = false;
    Point m_start;
    Function m_down, m_up, m_click;
    Value m_value;
};

template <>
Class& classOf<BTN_Gpu>();
