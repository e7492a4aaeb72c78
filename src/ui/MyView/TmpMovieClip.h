// Shows a clip once and then goes, with the clip: fire and forget.
//
//     view->addChild(make<TmpMovieClip>(clip, onEnd));

#pragma once

#include "display/touch_event.h"
#include "ui/MyView/ClipGroup.h"

class TmpMovieClip final : public ClipGroup {
public:
    // What it does when the clip has ended:
    static constexpr const char* End_go = "nor"; // Calls back and goes.
    static constexpr const char* End_touch
        = "点击"; // Waits for a touch on it, then calls back and goes. A still picture waits from the start.
    static constexpr const char* End_touchScreen = "屏幕点击"; // Waits for a touch anywhere, then calls back and goes.
    static constexpr const char* End_stay = "手动"; // Calls back and stays.
    static constexpr const char* End_never = "循环点击"; // The clip plays on and on until it is touched.

    void construct(const Ref<SwfSprite>& clip, const Function& callback = nullptr, const Text& endAction = End_go);
    void dispose() override; // The callback no longer comes.
    void addStageRemoveListener(); // Makes it go also when it is taken off the stage.

private:
    void onEnd();
    void runCallback();
    void waitForTouch();
    void waitFor(const Ref<DisplayObject>& touched);
    void onTouch(const Ref<TouchEvent>&);

    Function m_callback;
    Text m_endAction;
    Ref<DisplayObject> m_touched; // What it waits for.
};

template <>
Class& classOf<TmpMovieClip>();
