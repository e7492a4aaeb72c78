// The direction pad on the screen: presses the arrow keys, so that who walks needs to know only keys.
//
// Its sprite holds the knob "_down" and the base "_back", or four buttons "btn_上", "btn_下", "btn_左" and "btn_右".

#pragma once

#include "display/container.h"
#include "shell/MyKeyboardManager.h"
#include "ui/MyView/BTNControllerGpu.h"
#include "ui/MyView/MyMouseEventGpu.h"

class Direct4Controller final : public Object {
public:
    enum Direction { None, Up, Down, Left, Right };

    void construct(const Ref<Container>& pad);
    void destroyF();

    void setMKM(const Ref<MyKeyboardManager>& keyboard) { m_keyboard = keyboard; }
    void onUpF(const Value& place = nullptr); // The finger is up, or is taken for it.

    int lmin = 10; // Nearer to the centre, the finger points nowhere.
    bool startDownNeedMove = false; // The centre is where the finger comes down.
    int nowDirect = None;
    int nowAngle = -1; // Degrees: 0 up, 90 right. -1: none.

private:
    void onDown(const Point&);
    void onSlide(const Value& report);
    void onButtonDown(int index);
    void onButtonUp();
    void follow(const Point&);
    void release();
    void press(int direction, int angle);
    void releaseKeys() const;
    void place(const Point&) const; // Moves the base there, with the knob on it.

    Ref<Container> m_pad;
    Ref<DisplayObject> m_knob;
    Ref<DisplayObject> m_base;
    Point m_start; // The knob's place as it was laid out.
    Point m_centre;
    Ref<BTNControllerGpu> m_buttons;
    Ref<MyMouseEventGpu> m_tracker;
    Ref<MyKeyboardManager> m_keyboard;
    bool m_isDown = false;
    bool m_isButtonDown = false;
};

template <>
Class& classOf<Direct4Controller>();
