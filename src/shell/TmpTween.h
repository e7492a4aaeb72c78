// Moves a tween of the display by the frames of the game instead of by the clock: it stands still while the game does.

#pragma once

#include "display/tween.h"

class TmpTween final : public Object {
public:
    void construct(const Ref<Tween>& tween, const Value& onEnd = {}, const Ref<List>& endValues = nullptr);
    void enterF(); // Moves by one frame.

    bool isEnd = false;

private:
    Ref<Tween> m_tween;
    Value m_onEnd;
    Ref<List> m_endValues;
};

template <>
Class& classOf<TmpTween>();
