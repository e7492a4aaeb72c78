// Lays out texts in design units. Measures are unhinted, so that lines break alike on every screen.

#pragma once

#include "display/geometry.h"

#include <vector>

struct TextFormat {
    enum class Align : std::uint8_t { Left, Center, Right };
    enum class VerticalAlign : std::uint8_t { Top, Center, Bottom };

    Text font = "Verdana"; // Every name gives the one font.
    double size = 12;
    unsigned color = 0;
    bool bold = false;
    bool italic = false;
    bool underline = false;
    double leading = 0;
    double letterSpacing = 0;
    Align align = Align::Left;
    VerticalAlign verticalAlign = VerticalAlign::Top;

    bool operator==(const TextFormat&) const = default;
    // Scripts see a record; what it lacks is as above. Alignments are "left", "center", "right", "top" and "bottom".
    Value toValue() const;
    static TextFormat fromValue(const Value&);
};

struct TextLayout {
    struct Glyph {
        std::uint32_t code = 0; // The character; `index` is where it starts, in UTF-16 units of the shown text.
        int index = 0;
        double x = 0; // The glyph's left end on the base line.
        double y = 0;
        double advance = 0;
        double size = 12;
        unsigned color = 0;
        bool bold = false;
        bool italic = false;
        bool underline = false;
    };
    struct Line {
        double left = 0;
        double top = 0;
        double height = 0;
        double width = 0;
        int firstGlyph = 0;
        int glyphCount = 0;
    };

    std::vector<Glyph> glyphs;
    std::vector<Line> lines;
    double width = 0; // The longest line's width.
    double height = 0; // The height of all lines.
    double scale = 1; // Below 1 when the text was shrunk to fit.
};

struct TextBox {
    double width = 0; // 0 or less: as wide as the text.
    double height = 0; // 0 or less: as high as the text.
    double indent = 0; // What of the first line is taken. A word that finds no room there goes to the next line.
    bool wraps = true; // Lines break at blanks and beside any Chinese character.
    bool isHtml = false; // font (face, size, color), b, i, u, br, p and entities; other tags go, their text stays.
    bool shrinks = false; // Makes the text smaller until it fits.
};

TextLayout layOut(const Text& text, const TextFormat&, const TextBox&);
