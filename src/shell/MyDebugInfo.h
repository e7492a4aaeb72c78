// The log on the screen. A yellow dot shows and hides it.

#pragma once

#include "display/shape.h"
#include "display/text/text_field.h"

class MyDebugInfo final : public Object {
public:
    static Ref<MyDebugInfo> Instance;
    static void Trace(const Text& text);
    static void destroyF();

    void construct();
    void TraceF(const Text& text);

private:
    void onToggle() { m_text->visible(!m_text->visible()); }

    Ref<TextField> m_text;
    Ref<Shape> m_button;
};

template <>
Class& classOf<MyDebugInfo>();
