/*
 * Checks how text is laid out, turned into pictures of characters and drawn. Most tests render a
 * field into a Painter and compare the printed draws, where the end of a line names the texture
 * and the part before it the place. Others count layouts, read sizes, use the field through script
 * values, or compare pixels on a device with a GPU. The font is set before each test and the
 * shared state is reset after it, so no test depends on characters drawn by another.
 */
#include "display/text/text_field.h"
#include "device/hand/hand_device.h"
#include "display/filter.h"
#include "display/renderer.h"
#include "display/stage.h"
#include "display/text/glyph_pages.h"
#include "object/statics.h"

#include <gtest/gtest.h>

#include <set>

namespace {

class CountingField final : public TextField {
public:
    int layouts = 0;

private:
    TextLayout layOut() const override
    {
        // layOut() is const, so the count needs a cast. That is allowed because the fields are not
        // created as const objects.
        ++const_cast<CountingField*>(this)->layouts;
        return TextField::layOut();
    }
};

class TextFields : public testing::Test {
protected:
    // The path is relative, so the tests must run from the folder that contains package.
    TextFields() { Font::path = "package/fonts/wqy-microhei.ttc"; }
    ~TextFields() override { Statics::reset(Lifetime::Run); }

    // What is drawn, one character a line.
    static std::vector<std::string> draws(
        const Ref<DisplayObject>& object, double scale = 1, Painter* painter = nullptr)
    {
        Painter own({ 0, 0, 1000, 1000 });
        // A painter passed in keeps its earlier draws, and the result then lists those too.
        // Without one, each call starts empty.
        painter = painter ? painter : &own;
        painter->state.matrix = { scale, 0, 0, scale };
        object->render(*painter);
        std::vector<std::string> lines;
        const std::string printed = painter->print();
        // Relies on a newline after every line: the next start is the place behind it.
        for (std::size_t start = 0; start < printed.size(); start = printed.find('\n', start) + 1)
            lines.push_back(printed.substr(start, printed.find('\n', start) - start));
        return lines;
    }
    // Leaves out the position, so two draws are equal here if they take the same picture, wherever
    // they stand.
    static std::string pictureOf(const std::string& draw) { return draw.substr(draw.find(" texture")); }
};

} // namespace

REFLECT(CountingField, TextField, layouts);

TEST_F(TextFields, ShareTheirCharacters)
{
    const Ref<TextField> field = make<TextField>(500, 20, "金币金币", TextFormat{ .size = 20 });
    const auto small = draws(field), large = draws(field, 2);
    ASSERT_EQ(small.size(), 4u);
    EXPECT_EQ(pictureOf(small[0]), pictureOf(small[2]));
    EXPECT_NE(pictureOf(small[0]), pictureOf(small[1]));
    // At scale 2 a size of 20 is 40 pixels on the screen. The next check finds the same picture
    // for a size of 40 at scale 1, so pictures are shared by their final size.
    EXPECT_NE(pictureOf(small[0]), pictureOf(large[0])) << "drawn anew, not enlarged";
    EXPECT_EQ(pictureOf(draws(make<TextField>(0, 0, "币", TextFormat{ .size = 40 }))[0]), pictureOf(large[1]));
    field->rotation(1);
    // Turned text can't be drawn as upright boxes and is printed as quads.
    EXPECT_EQ(draws(field)[0].substr(0, 4), "quad");
}

TEST_F(TextFields, LieOnWholePixels)
{
    const Ref<TextField> field = make<TextField>(500, 20, "il金", TextFormat{ .size = 13 });
    field->x(0.4);
    field->y(7.3);
    // Position, size and scale all bring fractions, yet no printed place may contain a point.
    for (const double scale : { 1.0, 1.37 })
        for (const std::string& draw : draws(field, scale))
            EXPECT_EQ(draw.substr(0, draw.find(" texture")).find('.'), std::string::npos) << draw;
}

TEST_F(TextFields, TakeNoMoreMemoryThanTheirPages)
{
    const Ref<TextField> first = make<TextField>(0, 0, "金", TextFormat{ .size = 100 });
    Painter painter({ 0, 0, 1000, 1000 });
    draws(first, 1, &painter);
    const Ref<TextField> other = make<TextField>(0, 0, "永东国酬爱郁灵鹰袋龙", TextFormat{ .size = 100 });
    std::set<std::string> textures;
    // Sixteen sizes of ten characters make 160 large pictures, more than the pages can hold, so
    // old ones have to give way. All go to the one painter, which still refers to the pages of its
    // first draws.
    for (int size = 240; size < 256; ++size) {
        other->format({ .size = static_cast<double>(size) });
        draws(other, 1, &painter);
    }
    EXPECT_EQ(GlyphPages::current().pageCount(), GlyphPages::mostPages);
    // The list starts with the very first draw of this character and ends with the new one. Had
    // the old page been overwritten in place, the first draw would now show something else.
    const auto all = draws(first, 1, &painter);
    EXPECT_NE(pictureOf(all.front()), pictureOf(all.back())) << "its old page is still that of the first drawing";
}

TEST_F(TextFields, AreLaidOutOnce)
{
    const Ref<CountingField> field = make<CountingField>();
    field->text("金币");
    // The same text again, a colour, a position and a question for the height must not cause a new
    // layout. Only the first draw does.
    for (int frame = 0; frame < 3; ++frame) {
        draws(field);
        field->text("金币");
        field->color(0);
        field->x(frame);
        field->textHeight();
    }
    EXPECT_EQ(field->layouts, 1);
    // The new text is laid out when it is next needed, here by draws().
    field->text("12");
    draws(field);
    EXPECT_EQ(field->layouts, 2);
}

TEST_F(TextFields, HaveTheSizeOfTheirBox)
{
    const Ref<TextField> field = make<TextField>(100, 30, "金币不足", TextFormat{ .size = 40 });
    EXPECT_EQ(field->getBounds(nullptr), (Rectangle{ 0, 0, 100, 30 }));
    // Four characters of 40 need 160, so two fit into each line of 100.
    EXPECT_EQ(field->numLines(), 2);
    field->scaleX(2);
    // At scale 2 a width of 400 makes a box of 200, which holds all 160 in one line. The table
    // below starts from that 200.
    field->width(400);
    EXPECT_EQ(field->scaleX(), 2) << "a written size is that of the box";
    EXPECT_EQ(field->width(), 400);
    EXPECT_EQ(field->numLines(), 1);
    field->autoScale(true);
    // A line at size 40 is about 46.9 high, so the text has to shrink to fit into 30.
    EXPECT_LE(field->textHeight(), 30);
    field->autoScale(false);

    // The modes follow one another on the same field. A side that isn't automatic goes back to its
    // written value: the height is 30 again after two modes that had replaced it.
    const std::tuple<const char*, double, double> sizes[]
        = { { "vertical", 200, 40 * 2401 / 2048.0 }, { "both", 160, 40 * 2401 / 2048.0 }, { "horizontal", 160, 30 } };
    field->scaleX(1);
    for (const auto& [mode, width, height] : sizes) {
        field->autoSize(mode);
        EXPECT_EQ(field->autoSize(), mode);
        EXPECT_NEAR(field->width(), width, 1e-6) << mode;
        EXPECT_NEAR(field->height(), height, 1e-6) << mode;
    }
    EXPECT_THROW(field->autoSize("wide"), Error);
}

TEST_F(TextFields, OfferTheirFormatToScripts)
{
    const Value field = make<TextField>(100, 30, "金币");
    const Value format = field["format"];
    EXPECT_EQ(format["font"], "Verdana");
    format.set("size", 30);
    format.set("align", "right");
    field.set("format", format);
    // Set after the format, which has a colour of its own and would replace this one.
    field.set("color", 0xFF0000);
    const TextFormat expected{ .size = 30, .color = 0xFF0000, .align = TextFormat::Align::Right };
    EXPECT_EQ(field.as<TextField>()->format(), expected);
    field.set("text", nullptr);
    EXPECT_EQ(field["text"], "");
}

TEST_F(TextFields, ShowTheirTextThroughChanges)
{
    HandDevice device({ .width = 200, .height = 50, .hasGpu = true });
    const Ref<TextField> field = make<TextField>(200, 50, "金币 100", TextFormat{ .size = 30, .color = 0xFFFFFF });
    Screen::current().classic->addChild(field);
    const auto pictureOf = [&](const char* text) {
        field->text(text);
        Screen::current().draw();
        // Returned as a copy, so a later draw can't change a picture that is kept for comparison.
        return Renderer::current().picture()->pixels;
    };
    const auto empty = pictureOf(""), before = pictureOf("金币 100");
    EXPECT_NE(before, empty);
    device.loseContext();
    EXPECT_NE(pictureOf("金币 200"), before); // Most characters are old, one comes anew.
    // Equal to the pixels from before the loss, so the older characters have come back too, not
    // only the new one.
    EXPECT_EQ(pictureOf("金币 100"), before);

    const Ref<Filter> glow = make<GlowFilter>();
    // The filter now keeps its result. Only a change of the text may make it draw again, which the
    // last check tests.
    glow->cache();
    field->filter(glow);
    const auto glowing = pictureOf("金币 100");
    EXPECT_NE(pictureOf("金币 200"), glowing) << "a new text does not come from the filter's memory";
}
