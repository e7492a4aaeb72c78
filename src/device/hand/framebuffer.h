// What the hand-driven device draws into, since an offscreen window can't change its size. It stays as long as the
// window, so that a renderer may go on with it under the next device.

#pragma once

#include "device/sdl/window.h"

class Framebuffer {
public:
    static Framebuffer& current(); // Opens an offscreen window, drawn by the processor.

    unsigned id() const { return m_id; }
    void resize(int width, int height);
    void loseContext();

private:
    Framebuffer();
    void create();

    Window& m_window;
    unsigned m_id = 0;
    unsigned m_colors = 0;
    unsigned m_stencil = 0;
    int m_width = 1;
    int m_height = 1;
};
