// A press that is held for a while without moving.

#pragma once

#include "shell/MainManagerOne.h"
#include "ui/MyGestures/MyGesture.h"

class MyGesture_LongTouch final : public MyGesture {
public:
    // `down` and `up` hear the press and, if it was shorter, its end. All get the value.
    void construct(const Ref<DisplayObject>& target, const Value& callback, const Value& value = nullptr,
        double seconds = 1, const Value& down = nullptr, const Value& up = nullptr);
    void destroyF() override;

private:
    void onDown();
    void onUp();
    void onHeld();
    void end();
    void tell(const Value& callback) const;

    double m_seconds = 1;
    Value m_down;
    Value m_up;
    Ref<MainManagerOne> m_frames;
};

template <>
Class& classOf<MyGesture_LongTouch>();
