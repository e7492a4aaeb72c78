// The buttons in a sprite as one control: tabs, of which one is selected, boxes to tick, or a single switch. Frame 3
// shows that an option is on, frame 1 that it is not.
//
// A tab shows its page: the sprite that the layout has put at "V_" and the option's name without "btn_". With an
// "_area" the options scroll, and "_可滑动上", "下", "左" and "右" tell where there are more.

#pragma once

#include "ui/MyView/MySlideMC.h"

#include <map>

class BTN_Gpu;

class MySelectSingleBTN final : public Object {
public:
    static constexpr int ValueType_ArrayIndex = 0; // The callback gets the option's index ...
    static constexpr int ValueType_Name = 1; // ... or its name. For a single box to tick, whether that is on.

    // Its options are the sprite's clips whose names begin with the prefix. By index, the number behind "btn_" is the
    // index. An `id`, if any, is the callback's first argument.
    static Ref<MySelectSingleBTN> creatBtnFromSprite(const Ref<Container>& sprite, const Function& change,
        const Value& id = nullptr, const Text& prefix = "btn_", bool canSelectMuti = false,
        int valueType = ValueType_Name);
    static Ref<MySelectSingleBTN> creatBtnFromArr(const Ref<Container>& sprite, const Ref<List>& options,
        const Function& change, const Value& id = nullptr, bool canSelectMuti = false);

    void construct(const Ref<Container>& sprite, const Function& change, const Value& id = nullptr,
        bool canSelectMuti = false, int valueType = ValueType_ArrayIndex);
    void initF(const Ref<List>& optionsAndNames);
    void destroyF(); // Destroys the sprite, too.

    void clickF(int index); // Acts as a tap on the option; -1 selects none.
    void clickNameF(const Text& name);
    void setNow(const Value& nameOrIndex, bool on = true); // Changes the selection without a callback.
    void selectNone(); // Deselects the tab without a callback.
    Value getNow(
        const Value& nameOrIndex = -1) const; // The selected index; or whether that option is on, if it ever was.
    Value getNowName() const; // Null when none is selected.
    Value getAllSelected(bool byName = false) const; // A map, each with true; null when none of the tabs is selected.
    Ref<BTN_Gpu> getBTN_by_Name(const Text& name) const;

    Ref<Container> Spr;
    Ref<List> Arr = list(); // The buttons; some may be missing.
    Ref<Map> DicName = dictionary(); // The options' names by index.
    Ref<BTNControllerGpu> BC;
    int Now = -1;
    bool Busy = false; // True: taps are ignored.
    bool canCancel = false; // A tap on the selected tab deselects it.
    bool canSelectMuti = false; // True: the options are boxes to tick.
    int funValueType = ValueType_ArrayIndex;
    Ref<DisplayObject> sprSecond; // The page that shows.

private:
    struct Page {
        Text library;
        Text symbol;
        Point place;
        Point scale;
    };

    static Ref<List> readOptions(const Ref<Container>& sprite, const Text& prefix, bool byNumber);
    static Text pageOf(const Text& option) { return "V_" + option.substring(4); }
    int indexOf(const Value& nameOrIndex) const;
    void takePage(int index, const Text& name);
    void listen(const Ref<Container>& layer, const Ref<List>& entries);
    void scroll(const Ref<DisplayObject>& area, const Value& settings);
    void onScroll();
    void showFrame(int index, int frame) const;
    bool select(int index);
    void turn(int index, bool on);
    void showPage();

    Function m_change;
    Value m_id;
    bool m_isReady = false;
    std::map<int, bool> m_states;
    std::map<int, Page> m_pages;
    int m_pageIndex = 999; // The page's index among the sprite's children.
    Ref<MySlideMC> m_list; // Scrolls the options.
    std::map<std::string, Ref<DisplayObject>> m_marks; // The marks that tell where there are more, by direction.
};

template <>
Class& classOf<MySelectSingleBTN>();
