#include "display/text/font.h"
#include "display/text/layout.h"
#include "object/statics.h"

#include <gtest/gtest.h>

namespace {

class TextLayouts : public testing::Test {
protected:
    TextLayouts() { Font::path = "package/fonts/wqy-microhei.ttc"; }

    // The lines as they break, with "|" between them.
    static std::string lines(const TextLayout& layout)
    {
        std::u16string text;
        for (const TextLayout::Line& line : layout.lines) {
            text += &line == layout.lines.data() ? u"" : u"|";
            for (int index = 0; index < line.glyphCount; ++index)
                if (const auto code = layout.glyphs[line.firstGlyph + index].code; code != '\n')
                    text += static_cast<char16_t>(code);
        }
        return Text::fromUnits(text).string();
    }
};

} // namespace

TEST_F(TextLayouts, MeasureWithoutHints)
{
    const TextLayout small = layOut("金币 Wi", { .size = 10 }, {}), large = layOut("金币 Wi", { .size = 50 }, {});
    EXPECT_NEAR(small.width, 10 * (2 + (532 + 1810 + 530) / 2048.0), 1e-9);
    EXPECT_NEAR(small.height, 10 * 2401 / 2048.0, 1e-9);
    EXPECT_NEAR(large.width, 5 * small.width, 1e-9);
    EXPECT_NEAR(layOut("金币", { .size = 10, .letterSpacing = 3 }, {}).width, 26, 1e-9);
    EXPECT_NEAR(layOut("a\nb", { .size = 10, .leading = 4 }, {}).height, 2 * small.height + 4, 1e-9);
    EXPECT_EQ(layOut("", { .size = 10 }, {}).height, small.height) << "room for a caret";
}

TEST_F(TextLayouts, BreakIntoLines)
{
    const std::tuple<const char*, double, const char*> cases[] = { // text, width in letters of 10, lines
        { "金币不足", 20, "金币|不足" }, { "金币不足", 29, "金币|不足" }, { "one two three", 40, "one two |three" },
        { "one      two", 22, "one      |two" }, { "金币one two", 45, "金币one |two" },
        { "金币，不足。", 20, "金|币，|不|足。" }, { "他说（是）", 30, "他说|（是）" },
        { "unbreakable", 30, "unbre|akable" }, { "a\r\nb\rc\n\nd", 99, "a|b|c||d" }, { "a\n", 99, "a|" },
        { "", 99, "" }, { "金", 1, "金" },
        { "a\xC2\xA0"
          "b c",
            15,
            "a\xC2\xA0"
            "b |c" }
    };
    for (const auto& [text, width, expected] : cases)
        EXPECT_EQ(lines(layOut(text, { .size = 10 }, { .width = width })), expected) << text;
    EXPECT_EQ(lines(layOut("金币不足", { .size = 10 }, { .width = 20, .wraps = false })), "金币不足");

    const TextLayout free = layOut("Once more unto the breach", { .size = 17 }, {});
    EXPECT_EQ(layOut("Once more unto the breach", { .size = 17 }, { .width = free.width }).lines.size(), 1u)
        << "a text fits into its own width";
}

TEST_F(TextLayouts, AlignInTheirBox)
{
    const TextFormat format{
        .size = 10, .align = TextFormat::Align::Center, .verticalAlign = TextFormat::VerticalAlign::Bottom
    };
    const TextLayout layout = layOut("金币 \n金", format, { .width = 100, .height = 50 });
    EXPECT_NEAR(layout.glyphs[0].x, 40, 1e-9) << "blanks at the end do not count";
    EXPECT_NEAR(layout.lines[1].top + layout.lines[1].height, 50, 1e-9);
    EXPECT_EQ(layOut("a\nb\nc", format, { .width = 100, .height = 20 }).lines[0].top, 0)
        << "what is too high starts at the top";
}

TEST_F(TextLayouts, ShrinkUntilTheyFit)
{
    const std::tuple<const char*, TextBox, const char*> cases[] = {
        // text, box, lines
        { "金币", { .width = 40, .height = 20, .shrinks = true }, "金币" },
        { "金币不足，请充值", { .width = 40, .height = 11, .shrinks = true }, "金币不足，请充值" },
        { "金币不足，请充值", { .width = 40, .height = 24, .shrinks = true }, "金币不足，|请充值" },
        { "1234567890", { .width = 40, .height = 60, .shrinks = true }, "1234567890" }, // A number is not cut.
    };
    for (const auto& [text, box, expected] : cases) {
        const TextLayout layout = layOut(text, { .size = 10 }, box);
        EXPECT_EQ(lines(layout), expected);
        EXPECT_LE(layout.width, box.width + 1e-3) << text;
        EXPECT_LE(layout.height, box.height + 1e-3) << text;
        EXPECT_EQ(layout.scale == 1, text == std::string("金币")) << text;
        EXPECT_GT(layout.scale, 0.4) << text;
    }
}

TEST_F(TextLayouts, ReadHtml)
{
    const std::pair<const char*, const char*> cases[] = { { "a<br>b<BR/>c", "a|b|c" }, { "<p>a</p><p>b</p>", "a|b" },
        { "a<p>b</p>c\n", "a|b|c|" }, { "1 &lt; 2 &amp;&#38; 3&#x3e;2&nbsp;&copy;", "1 < 2 && 3>2\xC2\xA0&copy;" },
        { "a < b, 3<4 & c;", "a < b, 3<4 & c;" }, { "<img src='x'/>text<a href=\"y\">link</a></b>", "textlink" },
        { "<b", "<b" }, { "&#0;&#xFFFFFFFF;", "&#0;&#xFFFFFFFF;" } };
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(lines(layOut(text, {}, { .isHtml = true })), expected) << text;
    EXPECT_EQ(lines(layOut("<b>a</b>&lt;", {}, {})), "<b>a</b>&lt;");

    const TextLayout layout
        = layOut("a<FONT SIZE='20'COLOR='#ff'>𝄞<b>c<i><u>d</b>e</font>f<font color=\"0xFF8000\" size=9>g",
            { .size = 10, .color = 0x123456 }, { .isHtml = true });
    std::string looks;
    for (const TextLayout::Glyph& glyph : layout.glyphs) {
        char look[60];
        std::snprintf(look, sizeof look, "%d:%g:%06X%s%s%s ", glyph.index, glyph.size, glyph.color,
            glyph.bold ? "b" : "", glyph.italic ? "i" : "", glyph.underline ? "u" : "");
        looks += look;
    }
    EXPECT_EQ(looks, "0:10:123456 1:20:0000FF 3:20:0000FFb 4:20:0000FFbiu 5:20:0000FF 6:10:123456 7:9:FF8000 ");
}

TEST_F(TextLayouts, NeedTheFont)
{
    Statics::reset(Lifetime::Run);
    for (const char* path : { "package/fonts/missing.ttc", "CMakeCache.txt" }) {
        Font::path = path;
        EXPECT_THROW(layOut("a", {}, {}), Error) << path;
    }
    Font::path = "package/fonts/wqy-microhei.ttc";
    EXPECT_EQ(layOut("a", {}, {}).lines.size(), 1u) << "it is tried again";
}
