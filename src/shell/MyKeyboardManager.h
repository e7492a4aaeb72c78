// Knows which keys are down, and tells who wants to know. Keys can be pressed by a program as well.

#pragma once

#include "display/touch_event.h"

class MyKeyboardManager final : public Object {
public:
    void construct(const Ref<EventDispatcher>& stage = nullptr); // `stage`: null if only a program presses keys.

    void onForceDown(const Value& key);
    void onForceUp(const Value& key);
    void onUpAll(); // Releases all keys without calling anybody.
    bool isDown(const Value& key) const { return static_cast<bool>(Dic->get(key)); }

    void add转换Key(int code, const Value& key); // The code then counts as that key.
    // `key`: null to hear every key and be given it. `kind`: "down" or "up".
    void addFunctionListener(const Value& key, const Function& listener, const Text& kind = "down");
    void removeFunctionListener(const Value& key, const Function& listener, const Text& kind = "down");
    // The last key triggers while the others are down; "ctrl" always counts as down.
    void add组合按键监听(const Ref<List>& keys, const Function& listener);
    void stopEventMop(const Value& key, bool stops = true); // Stops what the platform does with the key, or with "all".
    void destroyF();

    Ref<EventDispatcher> S;
    Ref<Map> Dic = dictionary();
    Ref<Map> Funs_Down = dictionary({ { "Every", list() } });
    Ref<Map> Funs_Up = dictionary({ { "Every", list() } });
    Ref<Map> Funs_组合键 = dictionary();
    Ref<Map> Dic转换 = dictionary();
    Ref<Map> Dic_stop冒泡 = dictionary();
    bool pause = false;
    bool noKeyEvent = false;

private:
    void onKey(const Ref<KeyEvent>&);
    void change(const Value& key, bool isDown);
    void runCombinations(const Ref<List>&);
    const Ref<Map>& listeners(const Text& kind, const Function&) const;
};

template <>
Class& classOf<MyKeyboardManager>();
