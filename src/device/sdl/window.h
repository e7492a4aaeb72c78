// The one window of the process, with its GPU context. It stays until the process ends, since graphics drivers do not
// survive being unloaded.

#pragma once

#include <SDL.h>

#include <string>

class Window {
public:
    // The first call decides. The window keeps its size; `grows`: it opens as large as the screen has room for, in the
    // same shape, and the player may change it.
    static Window& open(const std::string& title, int width, int height, bool grows = false);

    SDL_Window* handle() const { return m_window; }
    void renewContext(); // All that the old context held is gone.

private:
    Window(const std::string& title, int width, int height, bool grows);

    SDL_Window* m_window = nullptr;
    SDL_GLContext m_context = nullptr;
};
