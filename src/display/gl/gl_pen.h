// The GPU's programs, and the vertices that they draw.

#pragma once

#include "display/filter.h"
#include "display/gl/gl_state.h"

#include <map>
#include <span>

class GlPen { // Lives as long as its context.
public:
    GlPen();

    void load(std::span<const Vertex>, std::span<const std::uint32_t> indices);
    void view(const Box& area); // What the target shows, from now on.
    // Triangles of what was loaded, with the texture of the state. Pixels with less alpha than `threshold` are left
    // out.
    void draw(std::uint32_t firstIndex, std::uint32_t count, float threshold);
    // Fills the target with what a pass makes of the textures of the state.
    void filter(const Filter::Pass&);

private:
    struct FilterProgram {
        unsigned id = 0;
        int constants = -1;
        int size = -1;
    };

    unsigned m_program = 0;
    int m_viewPlace = -1;
    int m_thresholdPlace = -1;
    float m_threshold = 0;
    unsigned m_vertices = 0; // The vertex array: how vertices are laid out.
    unsigned m_buffers[2] = {}; // The buffers of the vertices and of their indices.
    unsigned m_corners = 0; // A filter's four corners need no data.
    std::map<std::string_view, FilterProgram> m_filters;
};
