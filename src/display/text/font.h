// The one font that stands behind every font name.

#pragma once

#include "object/object.h"

#include <string>
#include <vector>

struct FT_FaceRec_;
struct FT_LibraryRec_;

class Font {
public:
    static Font& current(); // Opened when it is first asked for. Throws an Error when it is missing or damaged.
    static std::string path; // Empty: fonts/wqy-microhei.ttc in the package.

    explicit Font(const std::string& path);
    Font(const Font&) = delete;
    ~Font();

    // Measures are parts of the font size, without hints: the same for every screen.
    double advance(char32_t code) const;
    double ascent() const { return m_ascent; } // The height above the base line.
    double height() const { return m_height; } // A line's height.

    struct Look {
        int width = 0; // The width of the square that a Chinese character fills, in 64ths of a pixel.
        int height = 0;
        int shift = 0; // The shift to the right, in 64ths of a pixel.
        bool bold = false;
        bool italic = false;
        bool isHinted = false; // Strokes lie on whole rows of pixels.

        bool operator==(const Look&) const = default;
    };
    struct Picture { // Empty for what has no ink.
        int left = 0; // The way from the pen to the first column of pixels.
        int top = 0; // The way from the base line up to the first row.
        int width = 0;
        int height = 0;
        std::vector<unsigned char> alphas;
    };
    Picture draw(char32_t code, const Look&) const; // A box for what the font does not have.

private:
    static constexpr std::uint16_t unknown = 0xFFFF;

    FT_LibraryRec_* m_library = nullptr;
    FT_FaceRec_* m_face = nullptr;
    double m_unitsPerEm = 1;
    double m_ascent = 0;
    double m_height = 0;
    mutable std::vector<std::uint16_t> m_advances; // The advances of the characters below 0x10000, in the font's units.
};
