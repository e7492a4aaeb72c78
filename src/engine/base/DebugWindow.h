// The engine's log over the whole screen. A long press closes it, a double click copies it.

#pragma once

#include "device/timers.h"
#include "display/container.h"
#include "display/quad.h"
#include "display/text/text_field.h"

class DebugWindow final : public Sprite {
public:
    static Ref<DebugWindow> getInstance();
    void construct();

    void show();
    void flush(double delay = 100); // Shows what has come since, at its end. Many calls make one.

private:
    void onPress();
    void onRelease() { m_closing.stop(); }
    void onClick();

    Ref<Quad> m_back = make<Quad>(1, 1, 0u);
    Ref<TextField> m_text;
    Timer m_closing;
    Timer m_refresh;
    double m_lastClick = -1e9;
};

template <>
Class& classOf<DebugWindow>();
