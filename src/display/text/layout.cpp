#include "display/text/layout.h"

#include "display/text/characters.h"
#include "display/text/font.h"

namespace {

constexpr std::string_view horizontalNames[] = { "left", "center", "right" };
constexpr std::string_view verticalNames[] = { "top", "center", "bottom" };
constexpr double tolerance = 1e-6; // A text fits into the width that was measured for it.

bool isBlank(char32_t code) { return code == ' ' || code == '\t' || code == 0x3000; }
bool isChinese(char32_t code) { return code >= 0x2E80; } // Chinese, its punctuation and all that is written alike.

// Common rules for the punctuation at the ends of a line.
bool mayBreak(char32_t before, char32_t after)
{
    static constexpr std::u32string_view neverLast = U"([{（［｛《〈「『【〔“‘";
    if (isBlank(before) || isBlank(after))
        return !isBlank(after); // Blanks stay at the end of their line, beyond the edge if need be.
    return (isChinese(before) || isChinese(after)) && !neverBeginsLine(after)
        && neverLast.find(before) == neverLast.npos;
}

class Layouter {
public:
    Layouter(const Text& text, const TextFormat& format, const TextBox& box) : m_format(format), m_box(box)
    {
        const Font& font = Font::current();
        m_layout.glyphs = readCharacters(text, format, box.isHtml);
        for (TextLayout::Glyph& glyph : m_layout.glyphs)
            if (glyph.code != '\n')
                glyph.advance = font.advance(glyph.code) * glyph.size + format.letterSpacing;
    }

    TextLayout layOut()
    {
        if (!fits(1) && m_box.shrinks) {
            double smallest = 1.0 / 64, largest = 1;
            for (int step = 0; step < 10; ++step) {
                const double tried = (smallest + largest) / 2;
                (fits(tried) ? smallest : largest) = tried;
            }
            fits(smallest);
            m_layout.scale = smallest;
        }
        place();
        return std::move(m_layout);
    }

private:
    // Cuts the text into lines as it would be cut at that scale.
    bool fits(double scale)
    {
        const double width = m_box.width > 0 ? m_box.width / scale + tolerance : INFINITY;
        const double height = m_box.height > 0 ? m_box.height / scale + tolerance : INFINITY;
        m_layout.lines.clear();
        m_layout.width = m_layout.height = 0;
        const int count = static_cast<int>(m_layout.glyphs.size());
        int first = 0;
        bool isLast = false;
        while (!isLast) {
            const double taken = m_layout.lines.empty() ? m_box.indent : 0;
            int end = endOfLine(first, m_box.wraps ? width - taken : INFINITY, taken > 0);
            const bool isParagraphEnd = end < count && m_layout.glyphs[end].code == '\n';
            end += isParagraphEnd;
            isLast = end == count && !isParagraphEnd;
            addLine(first, end);
            first = end;
        }
        return m_layout.width <= width && m_layout.height <= height;
    }

    int endOfLine(int first, double width, bool mayBeEmpty) const
    {
        const auto& glyphs = m_layout.glyphs;
        double x = 0;
        int lastBreak = first;
        while (mayBeEmpty && lastBreak < static_cast<int>(glyphs.size()) && !mayBreak(U'一', glyphs[lastBreak].code))
            ++lastBreak; // Punctuation stays behind its word.
        const int least = lastBreak;
        for (int index = first; index < static_cast<int>(glyphs.size()); ++index) {
            const TextLayout::Glyph& glyph = glyphs[index];
            if (glyph.code == '\n')
                return index;
            if (index > first && mayBreak(glyphs[index - 1].code, glyph.code))
                lastBreak = index;
            x += glyph.advance;
            if (x > width && !isBlank(glyph.code) && index >= least && (index > first || mayBeEmpty)) {
                if (lastBreak > first || mayBeEmpty)
                    return lastBreak;
                if (!m_box.shrinks) // A text that shrinks becomes smaller instead of a word being cut.
                    return index;
            }
        }
        return static_cast<int>(glyphs.size());
    }

    void addLine(int first, int end)
    {
        const auto& glyphs = m_layout.glyphs;
        double size = 0;
        double x = 0;
        TextLayout::Line line{ .firstGlyph = first, .glyphCount = end - first };
        for (int index = first; index < end && glyphs[index].code != '\n'; ++index) {
            size = std::max(size, glyphs[index].size);
            x += glyphs[index].advance;
            if (!isBlank(glyphs[index].code))
                line.width = x;
        }
        if (size == 0) // An empty line is as high as the text at its end or before it.
            size = end > 0 ? glyphs[end - 1].size : m_format.size;
        line.height = size * Font::current().height();
        line.top = m_layout.lines.empty() ? 0 : m_layout.height + m_format.leading;
        m_layout.width = std::max(m_layout.width, line.width);
        m_layout.height = line.top + line.height;
        m_layout.lines.push_back(line);
    }

    // Gives everything its final size and its place in the box.
    void place()
    {
        const double scale = m_layout.scale;
        const auto start = [](double room, int align) { return align * room / 2; }; // Alignments: start, centre, end.
        m_layout.width *= scale;
        m_layout.height *= scale;
        const double width = m_box.width > 0 ? m_box.width : m_layout.width;
        const double below = m_box.height > 0 ? std::max(0.0, m_box.height - m_layout.height) : 0;
        const double top = start(below, static_cast<int>(m_format.verticalAlign));
        const double ascent = Font::current().ascent() / Font::current().height();
        for (TextLayout::Line& line : m_layout.lines) {
            line.top = line.top * scale + top;
            line.height *= scale;
            line.width *= scale;
            double x = line.left = start(width - line.width, static_cast<int>(m_format.align));
            for (int index = 0; index < line.glyphCount; ++index) {
                TextLayout::Glyph& glyph = m_layout.glyphs[line.firstGlyph + index];
                glyph.size *= scale;
                glyph.advance *= scale;
                glyph.x = x;
                glyph.y = line.top + line.height * ascent;
                x += glyph.advance;
            }
        }
    }

    const TextFormat& m_format;
    const TextBox& m_box;
    TextLayout m_layout;
};

} // namespace

Value TextFormat::toValue() const
{
    return record({ { "font", font }, { "size", size }, { "color", color }, { "bold", bold }, { "italic", italic },
        { "underline", underline }, { "leading", leading }, { "letterSpacing", letterSpacing },
        { "align", horizontalNames[static_cast<int>(align)] },
        { "verticalAlign", verticalNames[static_cast<int>(verticalAlign)] } });
}

TextFormat TextFormat::fromValue(const Value& value)
{
    TextFormat format;
    const auto read = [&](const char* name, auto& member) {
        if (const Value given = value[name]; !given.isAbsent())
            member = given.to<std::remove_cvref_t<decltype(member)>>();
    };
    const auto readName = [&](const char* name, const auto& names, auto& member) {
        const Text given = value[name].text();
        if (const auto found = std::ranges::find(names, given.view()); found != std::end(names))
            member = static_cast<std::remove_cvref_t<decltype(member)>>(found - std::begin(names));
    };
    read("font", format.font);
    read("size", format.size);
    read("color", format.color);
    read("bold", format.bold);
    read("italic", format.italic);
    read("underline", format.underline);
    read("leading", format.leading);
    read("letterSpacing", format.letterSpacing);
    readName("align", horizontalNames, format.align);
    readName("verticalAlign", verticalNames, format.verticalAlign);
    return format;
}

TextLayout layOut(const Text& text, const TextFormat& format, const TextBox& box)
{
    return Layouter(text, format, box).layOut();
}
