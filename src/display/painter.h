// Collects what a walk over the tree draws, as lists of draws that each carry their whole key. The lists can be
// printed, and the batcher alone decides where a draw call ends.

#pragma once

#include "display/batcher.h"
#include "display/filter.h"

#include <memory>
#include <span>
#include <string>

class Painter {
public:
    explicit Painter(const Rectangle& target = {}); // Pixels
    ~Painter();
    void start(const Rectangle& target); // Starts anew, with the memory of the last picture.

    // What holds for the next draws. The tree keeps and restores it around each node.
    struct State {
        Matrix matrix; // Maps the node's coordinates to pixels of the target.
        double alpha = 1;
        const BlendMode* blend = &BlendMode::normal();
        bool isGrey = false; // Textures lose their colours.
    };
    State state;

    // Places go through state.matrix. Colours are 0xRRGGBB. What lies outside the target or clip is dropped.
    struct Paint {
        const Texture* texture = nullptr;
        unsigned color = 0xFFFFFF;
        double alpha = 1;
        bool isSmooth = true;
        double threshold = 0; // Pixels with less alpha are left out: for masks by pixels, which else are by shape.
    };
    void box(const Rectangle& box, const Paint&); // The whole texture with its frame.
    void box(const Rectangle& box, const Rectangle& region, const Paint&); // Region: 0 to 1 of the texture's content.
    // What was drawn so far is forgotten if this picture is going to hide all of it.
    void cover(const Rectangle& box, const Texture&);
    struct Corner {
        Point place;
        Point region; // 0 to 1 of the texture's content.
        unsigned color = 0xFFFFFF;
        double alpha = 1;
    };
    void mesh(std::span<const Corner> corners, std::span<const std::uint16_t> triangles, const Paint&);

    bool isVisible(const Rectangle& box) const; // The box is in the coordinates of state.matrix.

    // An upright rectangle cuts. Anything else is drawn as a mask first. Both nest; pop in reverse order.
    void pushClip(const Rectangle& box); // The box is in the coordinates of state.matrix, which is upright.
    void popClip();
    void beginMask(bool isInverted); // What is drawn from here on is the mask ...
    void useMask(); // ... until here; it holds from here ...
    void popMask(); // ... until here.

    // What is drawn between the two goes through the filter. The box bounds it, before the filter's own margin.
    // False: it is out of sight, or the filter had kept its picture. Draw nothing then, and don't end the layer.
    [[nodiscard]] bool beginLayer(const Rectangle& box, Filter&);
    void endLayer();

    // One draw a line: its box (x, y, width, height in pixels) or corners, its texture's number in order of use and the
    // part taken from it (two corners in the texture's pixels), then what is not usual: a clip that the box crosses,
    // masks, the colour of its first corner (premultiplied, #RRGGBBAA), the blend mode. Layers follow.
    std::string print() const;
    const DrawList& list() const { return m_layers.front()->list; } // The draws of the target itself.
    int drawCalls() const; // The number of calls after batching.

private:
    friend class Renderer;

    struct Picture { // A draw's picture: a texture, or what a layer became.
        Ref<TextureRoot> root;
        std::size_t layer = 0;
    };
    struct Layer {
        DrawList list;
        std::string_view filter; // The filter's class.
        std::vector<Filter::Pass> passes;
        double resolution = 1; // That of the filter, or less for what is larger than a texture may be.
        Ref<TextureRoot> kept; // The texture in which the result stays, if it does.
    };
    struct Mask {
        bool isInverted;
        std::uint8_t bit; // The mask's bit in the stencil buffer.
        std::uint8_t written; // This and the next two hold again behind the mask, or behind its drawing.
        Box visible;
        Box shape;
    };
    struct Place { // The painter's place: the part of its state that a layer begins anew.
        std::size_t layer = 0;
        Box visible; // Nothing is seen beyond it.
        Box clip; // Nothing may be drawn beyond it.
        std::uint8_t tested = 0; // This and the next two are those of DrawKey.
        std::uint8_t required = 0;
        std::uint8_t written = 0;
        Box shape; // The box of the mask that is being drawn, so far.
    };

    struct Patch;

    void enter(const Rectangle& area);
    bool prepare(const Paint&, DrawKey&);
    Patch inItsColors(Patch source, const DrawKey&) const; // Or without them
    std::uint32_t colorOf(const Paint&) const;
    void fill(DrawKey&, const Patch& place, const Patch& source, std::uint32_t color);
    void fillPart(const DrawKey&, Patch place, Patch source, std::uint32_t color);
    void add(const DrawKey&, const Box& around, const Patch& place, const Patch& source, std::uint32_t color);
    Vertex* add(const DrawKey&, const Box& around, std::size_t corners);
    void show(std::uint32_t picture, const Rectangle& area);
    std::uint32_t placeOf(const Ref<TextureRoot>&);
    std::uint32_t clipFor(const Box& around);
    std::string print(const DrawList&, const Draw&) const;

    std::vector<std::unique_ptr<Layer>> m_layers; // The first is the target. Inner ones come behind outer ones.
    std::size_t m_layerCount = 0;
    std::vector<Picture> m_pictures; // The first stands for none.
    DrawList* m_list = nullptr; // The draws of the layer that m_place is in.
    Place m_place;
    std::vector<std::pair<Place, State>> m_outerPlaces;
    std::vector<std::pair<Box, Box>> m_clips; // The `visible` and `clip` that held before each clip.
    std::vector<Mask> m_masks;
};
