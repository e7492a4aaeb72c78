#include "device/sdl/window.h"

#include "object/object.h"

#include <algorithm>

Window& Window::open(const std::string& title, int width, int height, bool grows)
{
    static Window* const window = new Window(title, width, height, grows);
    return *window;
}

Window::Window(const std::string& title, int width, int height, bool grows)
{
    const auto check = [](bool isDone) {
        if (!isDone)
            throw Error("Can't open a window: " + std::string(SDL_GetError()));
    };
    check(SDL_InitSubSystem(SDL_INIT_VIDEO) == 0);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
    if (SDL_Rect screen; grows && SDL_GetDisplayUsableBounds(0, &screen) == 0) {
        constexpr double share = 0.85;
        const double scale = share * std::min(double(screen.w) / width, double(screen.h) / height);
        width = static_cast<int>(width * scale);
        height = static_cast<int>(height * scale);
    }
    m_window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
        SDL_WINDOW_OPENGL | SDL_WINDOW_ALLOW_HIGHDPI | (grows ? SDL_WINDOW_RESIZABLE : 0));
    check(m_window);
    m_context = SDL_GL_CreateContext(m_window);
    check(m_context);
}

void Window::renewContext()
{
    SDL_GL_DeleteContext(m_context);
    m_context = SDL_GL_CreateContext(m_window);
    if (!m_context)
        throw Error("Can't renew the GPU context: " + std::string(SDL_GetError()));
}
