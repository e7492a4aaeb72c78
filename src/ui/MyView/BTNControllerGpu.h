// A group of buttons with one listener on their common layer: the finger may slide from one to the next.
//
// A tap calls press, release and click with the entry's index.

#pragma once

#include "display/touch_event.h"
#include "ui/MyView/BTN_Virtual.h"

class BTNControllerGpu final : public Object {
public:
    static constexpr const char* 冒泡_禁止 = "禁止"; // Stops every touch on the layer ...
    static constexpr const char* 冒泡_触发禁止 = "触发禁止"; // ... or those on which the group acted.

    // Entries: BTN_Gpu, clips, any other display object, areas, or lists that describe areas. A null keeps its index.
    void construct(const Ref<DisplayObject>& layer, const Ref<List>& entries, const Value& click,
        const Value& down = nullptr, const Value& up = nullptr, const Value& clickOnNothing = nullptr);
    void destroyF();

    int checkIn(double x, double y) const; // The entry at a place on the layer; -1 for none.
    void pauseF(bool pauses); // Drops the press in progress, too, without a callback.
    void removeIndex(int index);
    void setValue(const Text& name, const Value& value) { Value(this).set(name, value); }
    Value getValue(const Text& name) { return Value(this)[name]; }

    int now = -1; // The entry that is pressed.
    Text 冒泡方式;
    int Min滑动距离 = 2;
    bool needSlide = true; // False: a press ends as soon as the finger moves further than Min滑动距离.
    bool needSlideAndSelect = true; // Sliding onto another entry presses it.
    bool autoClear = false; // The layer and the entries go with the group.
    bool can鼠标滑过 = false;
    bool autoChangeFrame = true;
    Ref<List> Arr_Btn = list();
    Ref<List> Arr_BtnXY = list(); // [x, y] from the layer to each entry's parent.
    Ref<List> Arr_Mc = list(); // [clip, frames]
    Ref<List> Arr_Fun = list(); // What else can change an entry's frame.

private:
    void add(const Value& entry);
    void onTouch(const Ref<TouchEvent>&);
    void onPress(const Point&, const Ref<TouchEvent>&);
    void onMove(const Point&, const Ref<TouchEvent>&);
    void finish(const Ref<TouchEvent>& event, bool clicks = true); // Null: the press was cancelled.
    void onHover(const Point&);
    void showFrame(int index, int frame);
    void tell(const Value& callback, int index) const;
    void stopIfActed(const Ref<TouchEvent>&) const;

    Ref<DisplayObject> m_layer;
    Value m_click, m_downFun, m_upFun, m_clickOnNothing;
    bool m_isPaused = false;
    Point m_start;
    int down = 0; // 1 while the press may click, more once the finger has left its entry for nothing.
};

template <>
Class& classOf<BTNControllerGpu>();
