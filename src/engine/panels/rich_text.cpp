/*
 * Turns marked-up text into lines of placed words and pictures, and writes such lines back as
 * markup, page by page. RichLayouter walks the parsed XML, gathers text into runs, breaks runs
 * into pieces and closes lines of pieces. RichText::pages then fills pages by height through
 * PageWriter, which closes the open elements at a page's end and opens them again on the next, so
 * that each page can be read by itself. The element chain in the pieces links both halves. The
 * functions at the end place fields and pictures and read picture attributes.
 */
#include "engine/panels/rich_text.h"

#include "display/container.h"
#include "display/text/font.h"
#include "object/numbers.h"

#include <pugixml.hpp>

namespace {

using RichElement = std::shared_ptr<const RichText::Element>;

struct RichParagraph {
    TextFormat::Align align = TextFormat::Align::Left;
    // A view into the parsed document, so a paragraph must not outlive the layOut call that holds
    // the document.
    std::string_view verticalAlign;
    double indent = 0;
};

// Passed down the tree and copied by each element that is read, so a change of format ends with
// its element.
struct RichContext {
    TextFormat format;
    RichParagraph paragraph = {};
    RichElement element = {};
};

// Works letter by letter, so an ampersand that it has written is not escaped again. Quotes are
// replaced because attribute values pass through here too.
std::string escapedMarkup(std::string_view text)
{
    std::string safe;
    for (const char letter : text)
        if (letter == '&')
            safe += "&amp;";
        else if (letter == '<')
            safe += "&lt;";
        else if (letter == '>')
            safe += "&gt;";
        else if (letter == '"')
            safe += "&quot;";
        else
            safe += letter;
    return safe;
}

// An empty value leaves the attribute out, with its leading space.
std::string writtenAttribute(const char* name, std::string_view value)
{
    return value.empty() ? std::string() : " " + std::string(name) + "=\"" + escapedMarkup(value) + "\"";
}

class RichLayouter {
public:
    // The style is held by reference and must outlive the layouter. The gap is copied, for pages()
    // needs it later.
    explicit RichLayouter(const RichText::Style& style) : m_style(style) { m_text.gap = style.gap; }

    RichText layOut(const Text& text)
    {
        const RichContext context{ .format = m_style.format };
        pugi::xml_document document;
        const std::string whole = "<div>" + text.string() + "</div>";
        // The wrapper gives the text the single root that XML asks for. What does not parse, such
        // as an element left open, is shown as plain text, tags included.
        const bool isMarkup
            = document.load_buffer(whole.data(), whole.size(), pugi::parse_default | pugi::parse_trim_pcdata)
            && !document.first_child().next_sibling(); // Else the text closed the element around it.
        if (isMarkup)
            read(document.first_child(), context, 0);
        else
            addText(trim(text.view()), context);
        // Text is laid out only when something ends its run, so the last run and the last line are
        // still waiting here.
        layRun();
        if (!m_line.pieces.empty())
            closeLine(context);
        return std::move(m_text);
    }

private:
    void read(const pugi::xml_node& parent, const RichContext& context, int depth)
    {
        constexpr int deepest = 100;
        for (const pugi::xml_node& child : parent)
            if (m_room <= 0 || depth > deepest)
                return;
            else if (child.type() == pugi::node_pcdata || child.type() == pugi::node_cdata)
                addText(child.value(), context);
            else if (child.type() == pugi::node_element)
                readElement(child, context, depth);
    }

    void readElement(const pugi::xml_node& node, const RichContext& outer, int depth)
    {
        const Text name = Text(node.name()).toLower();
        constexpr std::size_t longest = 32; // Names and values are written again on each page.
        const auto given = [&](const char* attribute) {
            const std::string_view value = node.attribute(attribute).value();
            return value.size() <= longest ? value : std::string_view();
        };
        // Pictures come before the check for the simple style, so they are shown there too.
        if (name == "img")
            return addPicture(node, outer);
        // In the simple style other elements go with all that they hold, line breaks included.
        if (m_style.isSimple && name != "font" && name != "b")
            return;
        if (name == "br" || name == "next") {
            layRun();
            // A "br" on an empty line makes a blank line; "next" does not. The page flag is set
            // after closing, for closeLine gives it to the line that it closes, and it belongs to
            // the one after.
            if (name == "br" || !m_line.pieces.empty())
                closeLine(outer);
            m_beginsPage |= name == "next";
            if (name == "br")
                endParagraph();
            // Breaks use up room like letters, so a text of breaks alone ends too.
            --m_room;
            return;
        }

        RichContext inner = outer;
        std::string written;
        bool isParagraph = false, isNew = name.view().size() <= longest;
        // Bold inside bold changes nothing, so it makes no new element, and its text joins the
        // outer element's.
        const auto turnOn = [&](bool& property) { isNew = !std::exchange(property, true); };
        if (name == "b") {
            turnOn(inner.format.bold);
        } else if (name == "i") {
            turnOn(inner.format.italic);
        } else if (name == "u") {
            turnOn(inner.format.underline);
        } else if (name == "font") {
            written = readFont(given("color"), given("size"), inner.format);
        } else if (name == "text" || name == "p" || name == "textformat") {
            isParagraph = true;
            // A "text" is indented by two letters, 24 at size 12. The others take the given
            // indent, and a negative one counts as 0.
            inner.paragraph = { .align = given("align") == "center" ? TextFormat::Align::Center
                    : given("align") == "right"                     ? TextFormat::Align::Right
                                                                    : TextFormat::Align::Left,
                .verticalAlign = given("valign"),
                .indent = name == "text" ? 2 * inner.format.size : std::max(0.0, numberOr(given("indent"), 0)) };
            if (name != "text")
                written = writtenAttribute("align", given("align")) + writtenAttribute("valign", given("valign"))
                    + writtenAttribute("indent", given("indent"));
        }
        // The depth, 1 for an outermost element, lets PageWriter find where two chains meet.
        if (isNew)
            inner.element = std::make_shared<RichText::Element>(RichText::Element{ outer.element, name.string(),
                written, isParagraph, given("start") == "false", outer.element ? outer.element->depth + 1 : 1 });
        if (isParagraph) {
            // What came before is closed with the outer alignment. This also sets
            // m_beginsParagraph, so the "start" attribute must be read afterwards: "false" marks a
            // paragraph that goes on from the page before and gets no indent.
            endBlock(outer);
            m_beginsParagraph = given("start") != "false";
        }
        read(node, inner, depth + 1);
        if (isParagraph)
            endBlock(inner);
    }

    static double numberOr(std::string_view text, double otherwise)
    {
        // Empty text, text that is no number and infinite values all give the fallback.
        const double number = text.empty() ? NAN : stringToNumber(text);
        return std::isfinite(number) ? number : otherwise;
    }

    static std::string readFont(std::string_view color, std::string_view size, TextFormat& format)
    {
        constexpr double largest = 400;
        std::string written;
        // Only hexadecimal digits behind an optional "#" or "0x" are taken, and the lowest 24 bits
        // count: "#FF112233" gives 112233. A bad colour or size keeps the outer one and is not
        // written again.
        const std::string_view digits = color.substr(color.starts_with("#") ? 1 : color.starts_with("0x") ? 2 : 0);
        if (!digits.empty() && digits.find_first_not_of("0123456789abcdefABCDEF") == digits.npos) {
            format.color = static_cast<unsigned>(std::strtoul(std::string(digits).c_str(), nullptr, 16)) & 0xFFFFFF;
            written = writtenAttribute("color", "#" + std::string(digits));
        }
        // Fractions are cut off first, so 0.5 counts as no size, 12.9 becomes 12, and 900 becomes
        // 400.
        if (const double number = std::trunc(numberOr(size, 0)); number > 0) {
            format.size = std::min(number, largest);
            written += writtenAttribute("size", Value(format.size).toText());
        }
        return written;
    }

    // --- Pieces

    // Texts of one element are one run, for they are written as one.
    void addText(std::string_view text, const RichContext& context)
    {
        // A new element ends the run before it, so a run has one format.
        if (m_run.empty() || m_runContext.element != context.element) {
            layRun();
            m_runContext = context;
        }
        m_run += text;
    }

    void layRun()
    {
        // Taking the run empties m_run. What exceeds the room is cut off here, since m_room
        // shrinks only when a run is laid out.
        const Text run = Text::fromOutside(std::exchange(m_run, {})).substring(0, std::max(m_room, 0));
        if (run.isEmpty())
            return;
        m_room -= run.length();
        const RichContext context = std::exchange(m_runContext, {});
        // Must come before the layout, for it may set m_x to the paragraph's indent, from which
        // the run's first line starts.
        begin(context);
        const TextLayout layout = ::layOut(run, context.format,
            { .width = m_style.width, .indent = m_x, .wraps = m_style.width > 0, .isHtml = false });
        for (std::size_t index = 0; index < layout.lines.size(); ++index) {
            const TextLayout::Line& line = layout.lines[index];
            const auto startOf = [&](int glyph) {
                // A piece's text goes from the letter of its first glyph to that of the glyph
                // behind its last; behind the final glyph that is the end of the run.
                return glyph < static_cast<int>(layout.glyphs.size()) ? layout.glyphs[glyph].index : run.length();
            };
            // The run's first line joins the line being filled; each further one needs a new line.
            // If nothing has been placed yet, no blank line is made.
            if (index > 0 && !m_line.pieces.empty())
                closeLine(context);
            if (index > 0)
                m_x = 0; // Behind an indent that left no room, too.
            if (line.glyphCount > 0)
                add({ .width = line.width,
                    .height = context.format.size,
                    .text = run.substring(startOf(line.firstGlyph), startOf(line.firstGlyph + line.glyphCount)),
                    .format = context.format,
                    .element = context.element });
        }
    }

    void addPicture(const pugi::xml_node& node, const RichContext& context)
    {
        // Text before the picture must be placed first, or the picture would overtake it.
        layRun();
        const Ref<Map> picture = record();
        for (const char* name : { "src", "width", "height", "mcName", "autoScale" })
            if (const pugi::xml_attribute given = node.attribute(name))
                picture->set(name, Text::fromOutside(given.value()).replaced("\\", "/"));
        const Point size = m_style.sizeOf(picture, context.format.size);
        // A picture that does not fit beside other pieces goes to the next line. On an empty line
        // it stays even if it is too wide.
        if (m_style.width > 0 && !m_line.pieces.empty() && size.x > m_style.width - m_x)
            closeLine(context);
        begin(context);
        add({ .width = size.x,
            .height = size.y,
            .format = context.format,
            .picture = picture,
            .element = context.element });
        if (picture->get("src").isAbsent() && m_style.width > 0 && size.x >= m_style.width)
            m_beginsParagraph = true; // A blank band
        m_room -= 100; // Each may load a library.
    }

    void begin(const RichContext& context)
    {
        // Only a line's first piece can take the indent, and only at a paragraph's start. An
        // indent as wide as the whole line is ignored.
        if (m_line.pieces.empty()) {
            m_line.beginsParagraph = m_beginsParagraph;
            if (m_beginsParagraph && (m_style.width <= 0 || context.paragraph.indent < m_style.width))
                m_x = context.paragraph.indent;
        }
        m_beginsParagraph = false;
    }

    void add(RichText::Piece piece)
    {
        piece.x = m_x;
        // Letter spacing is added here only behind pictures.
        m_x += piece.width + (piece.picture.isAbsent() ? 0 : piece.format.letterSpacing);
        m_line.pieces.push_back(std::move(piece));
    }

    // --- Lines

    void closeLine(const RichContext& context)
    {
        double letters = 0; // The size of the line's largest ones.
        for (const RichText::Piece& piece : m_line.pieces) {
            m_line.height = std::max(m_line.height, piece.height);
            if (piece.picture.isAbsent())
                letters = std::max(letters, piece.height);
        }
        // A blank line is as high as a letter of the current size.
        if (m_line.pieces.empty())
            m_line.height = context.format.size;
        const double room = m_style.width > 0 ? std::max(0.0, m_style.width - m_x) : 0;
        // The alignment's number counts halves of the free room: with 31 free, 1 shifts by 15 and
        // 2 by 31. Without a set width nothing is free, so nothing shifts.
        const double shift = std::floor(room * static_cast<int>(context.paragraph.align) / 2);
        for (RichText::Piece& piece : m_line.pieces) {
            const double above = m_line.height - piece.height;
            const bool isText = piece.picture.isAbsent();
            piece.x += shift;
            piece.y = context.paragraph.verticalAlign == "top" ? 0
                : m_style.isSimple || context.paragraph.verticalAlign == "middle"
                ? std::floor(above / 2)
                : above - (isText ? (letters - piece.height) * underBaseLine() : 0);
        }
        // A blank line has no pieces, so the writer takes its element from here.
        m_line.element = context.element;
        m_line.beginsPage = std::exchange(m_beginsPage, false);
        m_line.top = m_text.lines.empty() ? 0 : m_text.lines.back().top + m_text.lines.back().height + m_text.gap;
        m_text.lines.push_back(std::exchange(m_line, {}));
        m_x = 0;
    }

    static double underBaseLine() // The part of a letter's size below the line on which all stand.
    {
        const Font& font = Font::current();
        // The letter's box, 1 high, lies in the middle of the font's height. With a height of 1.2
        // and an ascent of 0.9 the box ends at 1.1, which is 0.2 below the base line.
        return (1 + font.height()) / 2 - font.ascent();
    }

    void endParagraph()
    {
        // Marks the last closed line, so an unfinished one must be closed before.
        if (!m_text.lines.empty())
            m_text.lines.back().endsParagraph = true;
        m_beginsParagraph = true;
    }

    void endBlock(const RichContext& context)
    {
        // With nothing waiting this adds no line, so neighbouring blocks leave no blank one
        // between them.
        layRun();
        if (!m_line.pieces.empty())
            closeLine(context);
        endParagraph();
    }

    const RichText::Style& m_style;
    RichText m_text;
    RichText::Line m_line; // The one that is being filled.
    double m_x = 0;
    bool m_beginsParagraph = true;
    bool m_beginsPage = false;
    std::string m_run; // Text that is still to be laid out, and where it stands.
    RichContext m_runContext;
    // With pictures alone, reading stops after 100000 / 100 = 1000 of them.
    int m_room = 100000; // The number of letters that may still come. A picture takes the room of many.
};

// Writes the lines of a page.
class PageWriter {
public:
    void write(const RichText::Line& line)
    {
        // Asked before anything is written, for the page does not stay empty.
        const bool isTop = m_page.empty();
        if (line.pieces.empty()) {
            // The break written here ends the line by itself, so m_needsBreak stays off. Blank
            // lines do not count as content.
            open(line.element, isTop, line.beginsParagraph);
            m_page += "<br/>";
            m_blanks.clear();
            return;
        }
        for (const RichText::Piece& piece : line.pieces) {
            open(piece.element, isTop && &piece == &line.pieces.front(), line.beginsParagraph);
            if (piece.picture.isAbsent()) {
                const std::string_view text = piece.text.view();
                // Trailing blanks are held back until more text follows in the same element. For
                // text of blanks alone the search gives npos, and adding 1 makes that 0, so all of
                // it is held back.
                const std::size_t end = text.find_last_not_of(" \t\r\n") + 1;
                m_page += std::exchange(m_blanks, text.substr(end)) + escapedMarkup(text.substr(0, end));
            } else {
                m_blanks.clear();
                m_page += "<img";
                for (const auto& [name, value] : *piece.picture.as<Map>())
                    if (name != "width" && name != "height")
                        m_page += writtenAttribute(name.toText().string().c_str(), value.text());
                m_page += writtenAttribute("width", Value(piece.width).toText())
                    + writtenAttribute("height", Value(piece.height).toText()) + "/>";
            }
            m_hasContent = true;
        }
        // Lines broken only by wrapping get no break; the next layout wraps them again.
        m_needsBreak = line.endsParagraph;
    }

    // The page's text; null for one without words and pictures.
    Text finish()
    {
        // Cleared first, or closing the elements could leave a break at the page's end.
        m_needsBreak = false;
        open(nullptr, false, false);
        const Text page = m_hasContent ? Text(std::exchange(m_page, {})) : Text();
        *this = {};
        return page;
    }

private:
    // Closes and opens elements until this one is the innermost.
    void open(const RichElement& wanted, bool isTop, bool beginsParagraph)
    {
        if (wanted != m_open || m_needsBreak)
            m_blanks.clear();
        RichElement common = wanted;
        const auto depth = [](const RichElement& element) { return element ? element->depth : 0; };
        std::vector<RichElement> opened;
        std::string closing;
        bool crossesParagraph = false;
        // The deeper chain steps outward until both meet; at equal depth the open one goes first.
        // From "b" to "i" inside the same "p", "b" is closed, "i" is noted for opening, and "p"
        // stays open.
        while (common != m_open) {
            const bool isDeeper = depth(common) > depth(m_open);
            RichElement& inner = isDeeper ? common : m_open;
            crossesParagraph |= inner->isParagraph;
            if (isDeeper)
                opened.push_back(inner);
            else
                closing += "</" + inner->name + ">";
            inner = RichElement(inner->outer);
        }
        // Closing or opening a paragraph element already separates the lines, so a break is
        // written only when none is crossed.
        if (std::exchange(m_needsBreak, false) && !crossesParagraph)
            m_page += "<br/>";
        m_page += closing;
        // The elements were gathered from the inside out and must be opened from the outside in.
        for (auto element = opened.rbegin(); element != opened.rend(); ++element) {
            // At the page's top the line decides whether its paragraph goes on from before;
            // elsewhere the element's own attribute is repeated.
            const bool goesOn = (*element)->isParagraph && (isTop ? !beginsParagraph : (*element)->goesOn);
            m_page += "<" + (*element)->name + (*element)->attributes + (goesOn ? " start=\"false\">" : ">");
        }
        m_open = wanted;
    }

    std::string m_page;
    std::string m_blanks; // They are written only between words.
    RichElement m_open;
    bool m_needsBreak = false;
    bool m_hasContent = false;
};

} // namespace

RichText layOutRich(const Text& text, const RichText::Style& style) { return RichLayouter(style).layOut(text); }

std::vector<Text> RichText::pages(double height) const
{
    constexpr std::size_t mostPages = 10000;
    std::vector<Text> all;
    PageWriter writer;
    double top = 0; // The next line's.
    const auto turn = [&] {
        top = 0;
        if (const Text page = writer.finish())
            all.push_back(page);
    };
    for (const Line& line : lines) {
        // The gap below the last line does not count: with a height of 100, lines of 30 and a gap
        // of 5 start at 0, 35 and 70, and the third just fits. A line higher than the page is
        // still written when it comes first.
        if (line.beginsPage || (top > 0 && top + line.height > height))
            turn();
        if (all.size() == mostPages)
            return all;
        writer.write(line);
        top += line.height + gap;
    }
    turn();
    return all;
}

Ref<TextField> fieldOf(const RichText::Line& line, const RichText::Piece& piece)
{
    const Ref<TextField> field = make<TextField>(0, 0, piece.text.trimmed(), piece.format);
    // The line was broken by the layout, so the field must not wrap it again.
    field->wordWrap(false);
    field->autoSize("both");
    field->x(piece.x);
    // A piece is as high as its letters, but the field has the font's full height. It is moved up
    // by half the difference, so that the letters lie in the piece's box.
    field->y(line.top + piece.y - piece.height * (Font::current().height() - 1) / 2);
    return field;
}

void putAt(DisplayObject& child, const Point& place)
{
    // The visible box need not begin at the child's origin. A child at 5 whose box begins at 2,
    // wanted at 10, goes to 5 + 10 - 2 = 13. The child must already have a parent.
    const Rectangle box = child.getBounds(child.parent().get());
    child.x(child.x() + place.x - box.x);
    child.y(child.y() + place.y - box.y);
}

std::pair<Text, Text> pictureFileOf(const Value& picture)
{
    const Text path = picture["src"].text();
    // Cut at the last slash: "a/b/c" gives "a/b" and "c". Without a slash the first part is a null
    // text.
    const std::size_t cut = path.view().rfind('/');
    return cut == std::string_view::npos
        ? std::pair(Text(), path)
        : std::pair(Text(path.view().substr(0, cut)), Text(path.view().substr(cut + 1)));
}

double measureOf(const Value& attribute, double page, double fontSize)
{
    const std::string_view text = trim(attribute.view());
    const bool isShare = text.ends_with('%');
    const double number = text.empty() ? NAN : stringToNumber(isShare ? text.substr(0, text.size() - 1) : text);
    // "50%" of a page of 300 is 150. Negative sizes become 0, and what cannot be read gives the
    // font size.
    const double size = isShare ? page * number / 100 : number;
    return std::isfinite(size) ? std::max(0.0, size) : fontSize;
}
