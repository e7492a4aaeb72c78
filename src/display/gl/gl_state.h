// The one way to the GPU's state: remembers what is set, so that nothing is set twice.

#pragma once

#include "display/draw_list.h"

#include <GLES3/gl3.h>

class GlState {
public:
    static GlState& current();

    // Rows count from the top of what is drawn. The window's own buffer stores the lowest one first.
    struct Target {
        unsigned framebuffer = 0;
        int width = 0;
        int height = 0;
        bool isWindow = false;
        int x = 0; // The place in the framebuffer.
        int y = 0;
        bool operator==(const Target&) const = default;
    };
    void drawInto(const Target&);
    const Target& target() const { return m_set.target; }
    void clear(float red, float green, float blue, float alpha); // Clears all of the target, with its masks.
    void clearMasks();
    void useProgram(unsigned id);
    void useVertices(unsigned vertexArray);
    void useTexture(unsigned id, bool isSmooth = true, int unit = 0);
    void cut(const Box* pixels); // Null: draws everywhere.
    void blend(std::uint8_t equation);
    void mask(std::uint8_t tested, std::uint8_t required, std::uint8_t written); // The fields of DrawKey::Target.

    // Objects of the GPU may go at any time. Their names are handed in here, with the context that made them.
    enum class Kind : std::uint8_t { Texture, Framebuffer, Renderbuffer };
    void discard(Kind, unsigned id, int context);
    void deleteDiscarded();

    int context() const { return m_context; } // The context's number, which grows with each lost one.
    int largestTexture();
    std::string driver() const;
    void lose();

private:
    void wipe(GLbitfield buffers);

    struct Discarded {
        Kind kind;
        unsigned id;
    };
    struct Set { // What the GPU has now. A new context begins like this.
        Target target;
        unsigned program = 0;
        unsigned vertexArray = 0;
        unsigned textures[2] = {};
        unsigned samplers[2] = {};
        int unit = 0;
        Box cut;
        bool isCut = false;
        int blend = -1;
        int mask = 0;
    };
    Set m_set;
    unsigned m_samplers[2] = {}; // Pixelated and smooth.
    int m_largestTexture = 0;
    int m_context = 0;
    std::vector<Discarded> m_discarded;
};
