// A texture on the GPU. Its colours are premultiplied.

#pragma once

#include "display/bitmap.h"
#include "display/compressed_picture.h"
#include "display/gl/gl_state.h"

class GlTexture {
public:
    enum class Content : std::uint8_t { Colors, Alphas }; // Alphas are those of white.

    GlTexture(int width, int height, Content = Content::Colors, bool hasMipmaps = false);
    explicit GlTexture(const CompressedPicture&); // Starts with the largest level that the GPU takes.
    ~GlTexture();
    GlTexture(const GlTexture&) = delete;
    GlTexture& operator=(const GlTexture&) = delete;

    void upload(const Bitmap&); // The bitmap has the texture's size.
    void uploadAlphas(int firstRow, int rows, const unsigned char* bytes); // The bytes of whole rows.
    GlState::Target target(bool hasMasks); // The target for drawing into the texture.

    unsigned id() const { return m_id; }
    int width() const { return m_width; }
    int height() const { return m_height; }

    static int count() { return s_count; } // The number of textures that the GPU holds.
    static std::size_t bytes() { return s_bytes; }

private:
    void create(int levels, GLenum format);

    unsigned m_id = 0;
    unsigned m_framebuffer = 0;
    unsigned m_masks = 0;
    int m_width;
    int m_height;
    const int m_context = GlState::current().context();
    const bool m_hasMipmaps; // True: the smaller levels are computed here.
    std::size_t m_bytes;

    static inline int s_count = 0;
    static inline std::size_t s_bytes = 0;
};

// The pixels of a target, as a picture that keeps no trace of premultiplication.
Ref<Bitmap> read(const GlState::Target&);
