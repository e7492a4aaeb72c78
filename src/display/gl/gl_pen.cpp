/*
 * Compiles the GPU programs and draws with them: one for textured, tinted triangles, and one for
 * each distinct filter shader, built when first needed and kept. load() replaces the vertices and
 * indices, view() sets the area that the target shows, and draw() picks a range of the loaded
 * indices. Programs, vertex arrays, target and textures go through GlState, so the target must be
 * set before view() and filter(), which read from it.
 */
#include "display/gl/gl_pen.h"

#include <cstddef>

namespace {

// The locations 0 to 2 must match the calls of attribute() in the constructor.
constexpr const char* drawVertices = R"(#version 300 es
layout(location = 0) in vec2 position;
layout(location = 1) in vec2 region;
layout(location = 2) in vec4 color;
uniform vec4 view;
out vec2 place;
out vec4 tint;
void main()
{
    gl_Position = vec4(position * view.xy + view.zw, 0.0, 1.0);
    place = region;
    tint = color;
})";

// What has no texture lies at -1, and what loses its colours beyond 2, with the weights of
// ColorMatrixFilter::greyWeights.
constexpr const char* drawPixels = R"(#version 300 es
precision highp float;
uniform sampler2D picture;
uniform float threshold;
in vec2 place;
in vec4 tint;
out vec4 result;
void main()
{
    bool isGrey = place.x > 1.5;
    vec4 color = texture(picture, isGrey ? place - vec2(2.0, 0.0) : place);
    if (isGrey)
        color.rgb = vec3(dot(color.rgb, vec3(0.3086, 0.6094, 0.082)));
    if (place.x < -0.5)
        color = vec4(1.0);
    if (color.a < threshold)
        discard;
    result = color * tint;
})";

// The vertex numbers 0 to 3 give the corners (0,0), (1,0), (0,1) and (1,1), which cover the target
// as a strip.
constexpr const char* filterVertices = R"(#version 300 es
out vec2 place;
void main()
{
    place = vec2(gl_VertexID & 1, gl_VertexID >> 1);
    gl_Position = vec4(place * 2.0 - 1.0, 0.0, 1.0);
})";

constexpr const char* filterStart = R"(#version 300 es
precision highp float;
uniform sampler2D pictures[2];
uniform vec4 constants[64];
uniform vec2 size;
in vec2 place;
out vec4 result;
vec4 picture(vec2 place) { return texture(pictures[0], place); }
vec4 original(vec2 place) { return texture(pictures[1], place); }
#define constant(index) constants[index]
)";
// The shader text above spells out the length of its array, so both must change together.
static_assert(Filter::Pass::mostConstants == 64);

// The leading line break keeps main() out of a comment or directive that may end the pass's text.
constexpr const char* filterEnd = "\nvoid main() { result = filtered(place); }\n";

unsigned compile(GLenum kind, const std::string& source)
{
    const unsigned shader = glCreateShader(kind);
    const char* text = source.c_str();
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    int isGood = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &isGood);
    if (isGood)
        return shader;
    char reason[1024] = {};
    // Must come before the deletion, which takes the log along.
    glGetShaderInfoLog(shader, sizeof reason, nullptr, reason);
    glDeleteShader(shader);
    throw Error("The GPU does not take a program: " + std::string(reason));
}

unsigned programOf(const std::string& vertices, const std::string& pixels)
{
    const unsigned program = glCreateProgram();
    for (const auto& [kind, source] : { std::pair(GL_VERTEX_SHADER, &vertices), { GL_FRAGMENT_SHADER, &pixels } }) {
        const unsigned shader = compile(kind, *source);
        glAttachShader(program, shader);
        glDeleteShader(shader); // The shader goes with the program.
    }
    glLinkProgram(program);
    int isGood = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &isGood);
    if (!isGood)
        throw Error("The GPU does not link a program");
    return program;
}

} // namespace

GlPen::GlPen() : m_program(programOf(drawVertices, drawPixels))
{
    m_viewPlace = glGetUniformLocation(m_program, "view");
    m_thresholdPlace = glGetUniformLocation(m_program, "threshold");

    glGenVertexArrays(1, &m_corners);
    glGenVertexArrays(1, &m_vertices);
    glGenBuffers(2, m_buffers);
    // Must be bound first: it records the index buffer and the attribute layout that are set
    // below.
    GlState::current().useVertices(m_vertices);
    glBindBuffer(GL_ARRAY_BUFFER, m_buffers[0]);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, m_buffers[1]);
    // What is not a float is normalized, so a colour byte of 255 arrives in the shader as 1.
    const auto attribute = [](unsigned place, int count, GLenum type, std::size_t offset) {
        glEnableVertexAttribArray(place);
        glVertexAttribPointer(
            place, count, type, type != GL_FLOAT, sizeof(Vertex), reinterpret_cast<const void*>(offset));
    };
    attribute(0, 2, GL_FLOAT, offsetof(Vertex, x));
    attribute(1, 2, GL_FLOAT, offsetof(Vertex, u));
    attribute(2, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, color));
}

void GlPen::load(std::span<const Vertex> vertices, std::span<const std::uint32_t> indices)
{
    GlState::current().useVertices(m_vertices); // The buffers stay bound.
    glBufferData(GL_ARRAY_BUFFER, vertices.size_bytes(), vertices.data(), GL_STREAM_DRAW);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, indices.size_bytes(), indices.data(), GL_STREAM_DRAW);
}

void GlPen::view(const Box& area)
{
    // Maps the area to GL's range from -1 to 1. With 800 units of width, x is 0.0025: 0 lands at
    // -1 and 800 at 1. GL counts a window's rows from below, so there the top lands at 1, in a
    // texture at -1. The area must have a size.
    const float x = 2 / (area.right - area.left), y = 2 / (area.bottom - area.top);
    const bool isFlipped = GlState::current().target().isWindow;
    GlState::current().useProgram(m_program);
    glUniform4f(
        m_viewPlace, x, isFlipped ? -y : y, -1 - area.left * x, isFlipped ? 1 + area.top * y : -1 - area.top * y);
}

void GlPen::draw(std::uint32_t firstIndex, std::uint32_t count, float threshold)
{
    GlState::current().useProgram(m_program);
    GlState::current().useVertices(m_vertices);
    // The program keeps its uniform between draws, and both it and the member start at 0, so only
    // a change is sent.
    if (std::exchange(m_threshold, threshold) != threshold)
        glUniform1f(m_thresholdPlace, threshold);
    glDrawElements(GL_TRIANGLES, static_cast<int>(count), GL_UNSIGNED_INT,
        reinterpret_cast<const void*>(std::size_t(firstIndex) * sizeof(std::uint32_t)));
}

void GlPen::filter(const Filter::Pass& pass)
{
    GlState& state = GlState::current();
    // A new entry has the id 0. If compiling throws, it stays 0 and the next call tries again. The
    // map compares texts but keeps only views, so a text must last as long as the pen.
    FilterProgram& program = m_filters[pass.shader];
    if (!program.id) {
        program.id = programOf(filterVertices, filterStart + std::string(pass.shader) + filterEnd);
        program.constants = glGetUniformLocation(program.id, "constants");
        program.size = glGetUniformLocation(program.id, "size");
        state.useProgram(program.id);
        // pictures[0] reads unit 0 by default. If a shader does not use original(), the place may
        // be -1, which GL ignores.
        glUniform1i(glGetUniformLocation(program.id, "pictures[1]"), 1);
    }
    state.useProgram(program.id);
    state.useVertices(m_corners);
    glUniform2f(program.size, float(state.target().width), float(state.target().height));
    // Counts whole constants: 20 numbers make 5. What goes beyond 64 is left out.
    glUniform4fv(program.constants,
        static_cast<int>(std::min<std::size_t>(pass.constants.size() / 4, Filter::Pass::mostConstants)),
        pass.constants.data());
    // The blending, cut and mask of the state still apply here.
    glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
}
