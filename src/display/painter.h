// Collects what a walk over the tree draws, as a list of draws that each carry their whole key. The list can be
// printed, and the batcher alone decides where a draw call ends.

#pragma once

#include "display/blend_mode.h"
#include "display/texture.h"

#include <span>
#include <string>

class Filter;

struct Vertex {
    float x, y;          // Pixels of the target.
    float u, v;          // Place in the texture's root, 0 to 1.
    std::uint32_t color; // R, G, B, A from the lowest byte, premultiplied.
};

struct DrawKey {
    Ref<TextureRoot> texture; // Null draws plain colours.
    const BlendMode* blend = nullptr;
    bool isSmooth = true;
    float threshold = 0; // Pixels with less alpha are left out: for masks by pixels.
    int mask = 0;        // Which mask of the list holds; 0 for none.
    Rectangle clip;      // Pixels of the target; empty when nothing is cut.

    bool operator==(const DrawKey&) const = default;
};

class Painter {
public:
    explicit Painter(const Rectangle& target); // Pixels

    // What holds for the next draws. The tree keeps and restores it around each node.
    struct State {
        Matrix matrix; // From the node's coordinates to pixels of the target.
        double alpha = 1;
        const BlendMode* blend = &BlendMode::normal();
    };
    State state;

    // In the coordinates of state.matrix. Colours are 0xRRGGBB. What lies outside the target or clip is dropped.
    struct Paint {
        const Texture* texture = nullptr;
        unsigned color = 0xFFFFFF;
        double alpha = 1;
        bool isSmooth = true;
        float threshold = 0;
    };
    void box(const Rectangle& box, const Paint&);                          // Over the whole texture.
    void box(const Rectangle& box, const Rectangle& region, const Paint&); // Region: 0 to 1 of the texture's content.
    struct Corner {
        Point place;
        Point region; // 0 to 1 of the texture's content.
        unsigned color = 0xFFFFFF;
        double alpha = 1;
    };
    void mesh(std::span<const Corner> corners, std::span<const std::uint16_t> triangles, const Paint&);

    bool isVisible(const Rectangle& box) const; // In the coordinates of state.matrix.

    // An upright rectangle cuts. Anything else is drawn as a mask first. Both nest; pop in reverse order.
    void pushClip(const Rectangle& box); // In the coordinates of state.matrix, which is upright.
    void popClip();
    void beginMask(bool isInverted); // What is drawn from here on is the mask ...
    void useMask();                  // ... until here; it holds from here ...
    void popMask();                  // ... until here.

    // What is drawn between the two goes through the filter. The box bounds it, before the filter's own margin.
    void beginLayer(const Rectangle& box, Filter&);
    void endLayer();

    std::string print() const; // One draw a line.
    int drawCalls() const;     // After batching.

private:
    friend class Renderer;
    struct List;
    std::shared_ptr<List> m_list;
};
