// Steps the tweens once a frame.

#pragma once

#include "shell/MyTween.h"
#include "shell/TmpTween.h"

class MyTweenerManager final : public Object {
public:
    void newTween(
        const Ref<DisplayObject>&, const Ref<MyTween>& = nullptr); // Replaces, or cancels, the object's tween.
    void addTmpTween(const Ref<TmpTween>&);
    void stopAll(); // Without any end functions.

    bool Pause = false;
};
