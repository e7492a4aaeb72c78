// Grows a GPU window from the middle of the stage and fades it in.

#pragma once

#include "display/container.h"

class MyEffect_WindowAppear_Scale final : public Object {
public:
    void construct(const Ref<DisplayObject>& window, const Function& onEnd = nullptr); // The window is displayed.

private:
    void end();

    Ref<DisplayObject> m_window;
    Ref<Sprite> m_frame; // Holds the window while it grows.
    Function m_onEnd;
};

template <>
Class& classOf<MyEffect_WindowAppear_Scale>();
