// The buttons ("btn_...") among a sprite's children. Their callbacks get the child's name.

#pragma once

#include "display/container.h"
#include "ui/MyView/MyMouseEventGpu.h"

class BTN_Gpu;

class MyViewBtnController final : public Object {
public:
    // Sounds by button, and "默认" for all others.
    static inline Ref<Map> Dic_BtnSound;

    // `none`: a tap anywhere on the sprite, with its place there; also behind a click, unless onEventStop() was called.
    void construct(const Ref<Container>& sprite, const Function& click, const Function& down = nullptr,
        const Function& up = nullptr, const Function& none = nullptr);
    void destroyF();

    void addOneBtn(const Ref<Container>& sprite, const Text& name);
    void addNoneClick(const Function& fun); // The first one stays.
    void addBtnSound(const Text& name, const Text& sound) { Dic_Sound->set(name, sound); }
    Ref<BTN_Gpu> getBtnByName(const Text& name) const; // Null when there is none.
    Text checkInBtn(double x, double y) const; // The button that would take a touch there on the sprite; or null.
    void clickF(const Text& name); // Acts as a click on the button.
    void changeFrame(const Text& name, int frame);
    // `name`: null for all buttons.
    void onVisible(const Text& name, bool isVisible);
    void onPause(const Text& name, bool pauses);
    void onChange属性(const Text& name, const Text& property, const ::Value& value);
    void onEventStop(); // Keeps the buttons' touches from all other listeners.
    void keepClicks(); // Keeps only their clicks: a list is still moved by a finger that begins on a button.
    void can鼠标滑过(bool can); // The mouse shows frame 2 without a press.

    Ref<Map> Dic_Btn = record();
    Ref<Map> Dic_Sound = record(); // Sounds by button, which go before those of Dic_BtnSound.
    bool Busy = false; // The buttons still move, but nothing is heard of them.
    ::Value Value = nullptr; // Stands in front of the name, for those who hear several controllers.

private:
    void add(const Ref<DisplayObject>& child);
    void onDown(const Text& name);
    void onUp(const Text& name) { tell(m_up, name); }
    void tell(const Function& callback, const Text& name);
    template <class Action>
    void forButtons(const Text& name, const Action& action) const;

    Ref<Container> m_sprite;
    Function m_click, m_down, m_up;
    Ref<MyMouseEventGpu> m_nothing;
};

template <>
Class& classOf<MyViewBtnController>();
