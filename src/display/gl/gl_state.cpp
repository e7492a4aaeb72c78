/*
 * Mirrors the settings of the GL context in one shared object and skips calls that would change
 * nothing. The mirrored settings must therefore change through here alone: a direct bind elsewhere
 * would make a later call look needless. Discarded objects wait in a list for deleteDiscarded(),
 * and lose() starts the mirror afresh for a new context.
 */
#include "display/gl/gl_state.h"

namespace {

constexpr GLenum factors[] = { GL_ZERO, GL_ONE, GL_SRC_COLOR, GL_ONE_MINUS_SRC_COLOR, GL_SRC_ALPHA,
    GL_ONE_MINUS_SRC_ALPHA, GL_DST_COLOR, GL_ONE_MINUS_DST_COLOR, GL_DST_ALPHA, GL_ONE_MINUS_DST_ALPHA };

void enable(GLenum what, bool isOn) { isOn ? glEnable(what) : glDisable(what); }

} // namespace

GlState& GlState::current()
{
    static GlState& state = *new GlState; // Never destroyed: textures may outlive everything else.
    return state;
}

void GlState::drawInto(const Target& target)
{
    if (target.framebuffer != m_set.target.framebuffer)
        glBindFramebuffer(GL_FRAMEBUFFER, target.framebuffer);
    // Targets may share a framebuffer and differ in their area. A cut is kept in framebuffer
    // pixels, so it must be set again after a change of target.
    if (target != m_set.target)
        glViewport(target.x, target.y, target.width, target.height);
    m_set.target = target;
}

void GlState::clear(float red, float green, float blue, float alpha)
{
    glClearColor(red, green, blue, alpha);
    wipe(GL_COLOR_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
}

void GlState::clearMasks() { wipe(GL_STENCIL_BUFFER_BIT); }

void GlState::wipe(GLbitfield buffers) // Cuts and masks go first: they also limit clearing.
{
    cut(nullptr);
    mask(0, 0, 0);
    // mask(0, 0, 0) leaves the writable stencil bits as they were, and glClear() would spare the
    // others.
    glStencilMask(0xFF);
    glClear(buffers);
}

void GlState::useProgram(unsigned id)
{
    if (std::exchange(m_set.program, id) != id)
        glUseProgram(id);
}

void GlState::useVertices(unsigned vertexArray)
{
    if (std::exchange(m_set.vertexArray, vertexArray) != vertexArray)
        glBindVertexArray(vertexArray);
}

void GlState::useTexture(unsigned id, bool isSmooth, int unit)
{
    if (!m_samplers[0]) {
        glGenSamplers(2, m_samplers);
        for (const int smooth : { 0, 1 }) {
            glSamplerParameteri(m_samplers[smooth], GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
            glSamplerParameteri(m_samplers[smooth], GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
            // A smooth texture needs its mipmaps: without them it is incomplete and reads as
            // black.
            glSamplerParameteri(
                m_samplers[smooth], GL_TEXTURE_MIN_FILTER, smooth ? GL_LINEAR_MIPMAP_LINEAR : GL_NEAREST);
            glSamplerParameteri(m_samplers[smooth], GL_TEXTURE_MAG_FILTER, smooth ? GL_LINEAR : GL_NEAREST);
        }
    }
    // Comes before the early return, since the same texture may be wanted with the other sampler.
    if (const unsigned sampler = m_samplers[isSmooth]; std::exchange(m_set.samplers[unit], sampler) != sampler)
        glBindSampler(unit, sampler);
    if (m_set.textures[unit] == id)
        return;
    if (std::exchange(m_set.unit, unit) != unit)
        glActiveTexture(GL_TEXTURE0 + unit);
    glBindTexture(GL_TEXTURE_2D, id);
    m_set.textures[unit] = id;
}

void GlState::cut(const Box* pixels)
{
    if (const bool isCut = pixels; std::exchange(m_set.isCut, isCut) != isCut)
        enable(GL_SCISSOR_TEST, isCut);
    if (!pixels)
        return;
    const Target& target = m_set.target;
    Box cut = pixels->intersection({ 0, 0, float(target.width), float(target.height) });
    // GL counts a window's rows from below: in a height of 600, rows 10 to 110 become 490 to 590.
    if (target.isWindow)
        cut = { cut.left, float(target.height) - cut.bottom, cut.right, float(target.height) - cut.top };
    cut = { cut.left + float(target.x), cut.top + float(target.y), cut.right + float(target.x),
        cut.bottom + float(target.y) };
    if (std::exchange(m_set.cut, cut) != cut)
        glScissor(int(cut.left), int(cut.top), std::max(0, int(cut.right - cut.left)),
            std::max(0, int(cut.bottom - cut.top)));
}

void GlState::blend(std::uint8_t equation)
{
    if (m_set.blend == equation)
        return;
    if (m_set.blend < 0)
        glEnable(GL_BLEND);
    // The upper four bits choose the source factor, the lower four the destination's: 0x15 gives
    // GL_ONE and GL_ONE_MINUS_SRC_ALPHA. Both must stay below 10, the length of the table.
    glBlendFunc(factors[equation >> 4], factors[equation & 15]);
    m_set.blend = equation;
}

// Draws only where the stencil bits in `tested` equal those of `required`, and writes `required`
// there through the bits of `written`. mask(1, 3, 2) passes where bit 0 is set and adds bit 1;
// mask(3, 3, 0) then draws inside both shapes. All zero turns the test off.
void GlState::mask(std::uint8_t tested, std::uint8_t required, std::uint8_t written)
{
    const int mask = tested | required << 8 | written << 16, before = std::exchange(m_set.mask, mask);
    if (mask == before)
        return;
    if ((mask != 0) != (before != 0))
        enable(GL_STENCIL_TEST, mask != 0);
    if (mask != 0) {
        glStencilFunc(GL_EQUAL, required, tested);
        glStencilOp(GL_KEEP, GL_KEEP, GL_REPLACE);
        glStencilMask(written);
    }
    // While a mask is being written, its shape must not show in the picture.
    const bool isColored = written == 0;
    if (isColored != (before >> 16 == 0))
        glColorMask(isColored, isColored, isColored, isColored);
}

// An object of an older context went with it, and its number may now name a new one.
void GlState::discard(Kind kind, unsigned id, int context)
{
    if (context == m_context)
        m_discarded.push_back({ kind, id });
}

void GlState::deleteDiscarded()
{
    for (const auto& [kind, id] : m_discarded) {
        switch (kind) {
        case Kind::Texture:
            glDeleteTextures(1, &id);
            std::ranges::replace(m_set.textures, id, 0u); // The next texture may get the same name.
            break;
        case Kind::Framebuffer:
            glDeleteFramebuffers(1, &id);
            // GL itself goes back to framebuffer 0 when the bound one is deleted.
            if (m_set.target.framebuffer == id)
                m_set.target.framebuffer = 0;
            break;
        case Kind::Renderbuffer:
            glDeleteRenderbuffers(1, &id);
            break;
        }
    }
    m_discarded.clear();
}

int GlState::largestTexture()
{
    if (!m_largestTexture)
        glGetIntegerv(GL_MAX_TEXTURE_SIZE, &m_largestTexture);
    return m_largestTexture;
}

std::string GlState::driver() const
{
    const auto text = [](GLenum name) { return std::string(reinterpret_cast<const char*>(glGetString(name))); };
    return text(GL_RENDERER) + ", " + text(GL_VERSION);
}

void GlState::lose()
{
    // From here on, discard() ignores objects of the lost context. Nothing is deleted in GL, since
    // they went with it, and useTexture() makes new samplers when next called.
    ++m_context;
    m_set = {};
    m_samplers[0] = m_samplers[1] = 0;
    m_discarded.clear();
}
