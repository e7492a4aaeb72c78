#include "display/text/font.h"

#include "device/device.h"
#include "object/statics.h"

#include <ft2build.h>

#include FT_FREETYPE_H
#include FT_ADVANCES_H
#include FT_OUTLINE_H

static std::unique_ptr<Font> font;
std::string Font::path;
static const Statics statics(Lifetime::Run, [] {
    font.reset();
    Font::path.clear();
});

Font& Font::current()
{
    if (!font)
        font = std::make_unique<Font>(
            path.empty() ? Device::current().files().package() + "/fonts/wqy-microhei.ttc" : path);
    return *font;
}

Font::Font(const std::string& path) : m_advances(0x10000, unknown)
{
    if (FT_Init_FreeType(&m_library))
        throw Error("The text library does not start");
    if (const int error = FT_New_Face(m_library, path.c_str(), 0, &m_face); error || !FT_IS_SCALABLE(m_face)) {
        FT_Done_FreeType(m_library);
        throw Error("Can't read the font " + path + " (FreeType error " + std::to_string(error) + ")");
    }
    m_unitsPerEm = m_face->units_per_EM;
    m_ascent = m_face->ascender / m_unitsPerEm;
    m_height = (m_face->ascender - m_face->descender) / m_unitsPerEm;
}

Font::~Font() { FT_Done_FreeType(m_library); }

// Characters that only steer others. Fonts lack them, and they are no box.
static bool isInvisible(char32_t code)
{
    return code < 0x20 || code == 0x7F || (code >= 0x200B && code <= 0x200F) || (code >= 0xFE00 && code <= 0xFE0F)
        || code == 0xFEFF;
}

double Font::advance(char32_t code) const
{
    if (code == '\t')
        return 4 * advance(' ');
    if (isInvisible(code))
        return 0;
    if (code < m_advances.size() && m_advances[code] != unknown)
        return m_advances[code] / m_unitsPerEm;
    FT_Fixed units = 0;
    if (FT_Get_Advance(m_face, FT_Get_Char_Index(m_face, code), FT_LOAD_NO_SCALE, &units))
        units = m_face->units_per_EM;
    if (code < m_advances.size())
        m_advances[code] = static_cast<std::uint16_t>(units);
    return units / m_unitsPerEm;
}

Font::Picture Font::draw(char32_t code, const Look& look) const
{
    const int hints = look.isHinted ? FT_LOAD_TARGET_LIGHT | FT_LOAD_FORCE_AUTOHINT : FT_LOAD_NO_HINTING;
    if (isInvisible(code) || FT_Set_Char_Size(m_face, look.width, look.height, 72, 72)
        || FT_Load_Glyph(m_face, FT_Get_Char_Index(m_face, code), hints | FT_LOAD_NO_BITMAP))
        return {};
    FT_GlyphSlot glyph = m_face->glyph;
    if (look.bold) { // Bold strokes are wider, around the same middle.
        const int across = look.width / 24, along = look.height / 48;
        FT_Outline_EmboldenXY(&glyph->outline, across, along);
        FT_Outline_Translate(&glyph->outline, -across / 2, -along / 2);
    }
    if (look.italic) {
        constexpr FT_Matrix leaning{ 0x10000, 0x3333, 0, 0x10000 };
        FT_Outline_Transform(&glyph->outline, &leaning);
    }
    FT_Outline_Translate(&glyph->outline, look.shift, 0);
    if (FT_Render_Glyph(glyph, FT_RENDER_MODE_NORMAL))
        return {};
    const FT_Bitmap& bitmap = glyph->bitmap;
    Picture picture{ .left = glyph->bitmap_left,
        .top = glyph->bitmap_top,
        .width = static_cast<int>(bitmap.width),
        .height = static_cast<int>(bitmap.rows),
        .alphas = {} };
    picture.alphas.reserve(std::size_t(bitmap.width) * bitmap.rows);
    for (unsigned row = 0; row < bitmap.rows; ++row) {
        const unsigned char* first = bitmap.buffer + std::ptrdiff_t(row) * bitmap.pitch;
        picture.alphas.insert(picture.alphas.end(), first, first + bitmap.width);
    }
    return picture;
}
