/*
 * Keeps one offscreen window and, in its context, a framebuffer object made of two renderbuffers.
 * The first call of current() creates them all. After that resize() only gives the renderbuffers
 * new storage under the same id, while loseContext() runs create() again and so may change the id.
 */
#include "device/hand/framebuffer.h"

#include <GLES3/gl3.h>

static Window& openOffscreen()
{
    // These must be set before the window opens, because SDL chooses its video driver when video
    // starts.
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1"); // SDL's handlers make events, which nobody here looks for.
    SDL_setenv("LIBGL_ALWAYS_SOFTWARE", "1", true);
    return Window::open("", 16, 16);
}

Framebuffer& Framebuffer::current()
{
    static Framebuffer framebuffer;
    return framebuffer;
}

Framebuffer::Framebuffer() : m_window(openOffscreen()) { create(); }

void Framebuffer::create()
{
    int bound = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &bound);
    glGenFramebuffers(1, &m_id);
    glGenRenderbuffers(1, &m_colors);
    glGenRenderbuffers(1, &m_stencil);
    // glGenRenderbuffers only reserves names. The binds in resize() turn them into renderbuffers,
    // without which they couldn't be attached below.
    resize(m_width, m_height);
    glBindFramebuffer(GL_FRAMEBUFFER, m_id);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, m_colors);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, m_stencil);
    glBindFramebuffer(GL_FRAMEBUFFER, bound);
}

void Framebuffer::resize(int width, int height)
{
    m_width = width;
    m_height = height;
    glBindRenderbuffer(GL_RENDERBUFFER, m_colors);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_RGBA8, width, height);
    glBindRenderbuffer(GL_RENDERBUFFER, m_stencil);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, width, height);
}

void Framebuffer::loseContext()
{
    m_window.renewContext();
    create();
}
