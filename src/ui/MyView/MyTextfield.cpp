#include "ui/MyView/MyTextfield.h"

#include "display/text/characters.h"
#include "display/text/font.h"

REFLECT(MyTextfield, TextField, readonly(lastText), readonly(nowWidth));

static constexpr double lineGap = 2;

void MyTextfield::destroyF()
{
    dispose();
    retire();
}

void MyTextfield::autoScale(bool value)
{
    layout(); // What shows keeps its lines.
    m_staysOnLine = value;
}

TextLayout MyTextfield::layOut() const
{
    const Font& font = Font::current();
    const TextBox box = textBox();
    const double edge = m_staysOnLine || box.width <= 0 ? INFINITY : box.width;
    const double bottom = m_staysOnLine || box.height <= 0 ? INFINITY : box.height;

    TextLayout layout;
    layout.glyphs = readCharacters(text(), format(), box.isHtml);
    TextLayout::Line line{ .height = format().size * font.height() };
    const auto endLine = [&] {
        layout.width = std::max(layout.width, line.width);
        layout.height = line.top + line.height;
        layout.lines.push_back(line);
    };
    int count = 0;
    for (TextLayout::Glyph& glyph : layout.glyphs) {
        // The character that crossed the edge stays on its line, and so does a comma behind it.
        const bool isFull = line.width >= edge && !(box.wraps && neverBeginsLine(glyph.code));
        if (isFull && !box.wraps)
            break;
        if (isFull || (count > 0 && layout.glyphs[count - 1].code == '\n')) {
            if (line.top + line.height >= bottom)
                break;
            endLine();
            line = { .top = line.top + line.height + lineGap, .height = line.height, .firstGlyph = count };
        }
        if (glyph.code != '\n')
            glyph.advance = font.advance(glyph.code) * glyph.size + format().letterSpacing;
        glyph.x = line.width;
        glyph.y = line.top + font.ascent() * format().size;
        line.width += glyph.advance;
        ++line.glyphCount;
        ++count;
    }
    endLine();
    layout.glyphs.resize(count);

    // All lines move together, by the width of the last one.
    const double room = (box.width > 0 ? box.width : layout.width) - line.width;
    const double left = room * static_cast<int>(format().align) / 2;
    for (TextLayout::Line& moved : layout.lines)
        moved.left = left;
    for (TextLayout::Glyph& glyph : layout.glyphs)
        glyph.x += left;
    return layout;
}
