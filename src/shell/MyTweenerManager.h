// Steps the tweens once a frame.

#pragma once

#include "shell/MyTween.h"
#include "shell/TmpTween.h"

class MyTweenerManager final : public Object {
public:
    // Replaces, or without one cancels, the object's tween.
    void newTween(const Ref<DisplayObject>&, const Ref<MyTween>& = nullptr);
    void addTmpTween(const Ref<TmpTween>&);
    void stopAll(); // Stops all tweens without calling their end functions.

    bool Pause = false;

private:
    void moveTweens();
    void moveTmpTweens();

    std::vector<Ref<MyTween>> m_tweens;
    std::vector<Ref<TmpTween>> m_tmpTweens;
};

template <>
Class& classOf<MyTweenerManager>();
