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

// Where the line goes on that has no room for the character at `index`: a comma takes the one before it along. A whole
// line of them is cut anywhere.
static int startOfNext(const TextLayout& layout, const TextLayout::Line& line, int index)
{
    int start = index;
    while (start > line.firstGlyph && neverBeginsLine(layout.glyphs[start].code))
        --start;
    return start > line.firstGlyph ? start : index;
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
    int count = 0; // The number of characters that have a place.
    const auto endLine = [&] {
        layout.width = std::max(layout.width, line.width);
        layout.height = line.top + line.height;
        line.glyphCount = count - line.firstGlyph;
        layout.lines.push_back(line);
    };
    for (const int size = static_cast<int>(layout.glyphs.size()); count < size; ++count) {
        // The character that crosses the edge stays on its line.
        const bool isFull = line.width >= edge && layout.glyphs[count].code != '\n';
        if (isFull && !box.wraps)
            break;
        if (isFull || (count > 0 && layout.glyphs[count - 1].code == '\n')) {
            if (line.top + line.height >= bottom)
                break;
            if (const int start = startOfNext(layout, line, count); isFull && start < count) {
                line.width = layout.glyphs[start].x;
                count = start;
            }
            endLine();
            line = { .top = line.top + line.height + lineGap, .height = line.height, .firstGlyph = count };
        }
        TextLayout::Glyph& glyph = layout.glyphs[count];
        if (glyph.code != '\n')
            glyph.advance = font.advance(glyph.code) * glyph.size + format().letterSpacing;
        glyph.x = line.width;
        glyph.y = line.top + font.ascent() * format().size;
        line.width += glyph.advance;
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
