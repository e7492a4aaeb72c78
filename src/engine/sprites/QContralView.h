// The pad on the screen: a clip with the buttons "left", "right" and "top". Each finger holds one of them, and may
// slide from one to the other.

#pragma once

#include "display/touch_event.h"
#include "engine/movie/QMovieClip.h"

class QContral;

class QContralView final : public QMovieClip {
public:
    void construct(const Value& libObj, const Text& mcName = nullptr, double scale_ = 1);
    void showContral(const Ref<QContral>&);
    void dispose() override;
    bool visible() const override { return m_isShown; }
    void visible(bool) override; // It fades.

private:
    struct Press {
        int finger;
        const char* button;
    };
    void onTouch(const Ref<TouchEvent>&);
    const char* buttonAt(const Point&) const; // Null beside all.
    void press(Press&, const char* button);
    void release(const char* button);
    void light(const char* button, bool isPressed);

    QContral* m_control = nullptr;
    std::vector<Press> m_presses;
    bool m_isShown = true;
    Ref<Object> m_fade;
};

template <>
Class& classOf<QContralView>();
