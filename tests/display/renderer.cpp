/*
 * Runs the real renderer on a device with a graphics context and checks the pixels, the number of
 * calls and the memory used. The usual path is to fill a Painter, hand it to Renderer::draw and
 * read the result back with picture(), either from the screen or from a texture. Large scenes are
 * compared with stored pictures, small ones at chosen pixels. Further tests cover compressed
 * files, filters worked out in memory and what remains of textures after the context is lost.
 */
#include "display/renderer.h"

#include "device/hand/hand_device.h"
#include "display/expect_picture.h"
#include "display/quad.h"
#include "display/render_texture.h"
#include "display/wave_filter.h"

#include <GLES3/gl3.h>

#include <numbers>

namespace {

constexpr unsigned gray = 0x808080;

// Four colours, so that every turn and mirroring shows: red and green above, blue and yellow below.
Ref<Bitmap> quarters(int size = 32)
{
    const auto bitmap = make<Bitmap>(size, size);
    const unsigned colors[] = { 0xFFE03030, 0xFF30B030, 0xFF3050E0, 0xFFF0D020 };
    // For a size of 32 the pixel (20, 5) gives 0 * 2 + 1, the second colour. The size has to be
    // even: with 33 the last row would give 32 / 16 * 2 = 4, past the end of the colours.
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x)
            bitmap->pixel(x, y, colors[y / (size / 2) * 2 + x / (size / 2)]);
    return bitmap;
}

Ref<Texture> disc(int size = 32)
{
    const auto bitmap = make<Bitmap>(size, size);
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            // The distance from the pixel's centre to the rim, positive inside. Adding 0.5 and
            // clamping makes the alpha fall from full to none over one pixel around the rim.
            const double edge = size / 2.0 - std::hypot(x + 0.5 - size / 2.0, y + 0.5 - size / 2.0);
            bitmap->pixel(x, y, unsigned(std::clamp(edge + 0.5, 0.0, 1.0) * 255) << 24 | 0xFFFFFF);
        }
    return Texture::fromBitmap(bitmap);
}

class RendererTest : public testing::Test {
protected:
    Ref<Bitmap> draw(const std::function<void(Painter&)>& paint, unsigned color = gray)
    {
        Painter painter({ 0, 0, double(device.width()), double(device.height()) });
        paint(painter);
        Renderer::current().draw(painter, color);
        // Errors in GL are silent until asked for, so each drawing through this helper is checked
        // before its picture is read.
        EXPECT_EQ(glGetError(), unsigned(GL_NO_ERROR));
        return Renderer::current().picture();
    }

    HandDevice device{ HandDevice::Options{ .width = 300, .height = 200, .hasGpu = true } };
};

// Paints each thing into its own cell of 50 x 50.
class Cells {
public:
    explicit Cells(Painter& painter) : m_painter(painter) { }
    void operator()(const std::function<void()>& paint)
    {
        // Whatever the cell before left in the state is dropped here, so a cell may turn or tint
        // without tidying up. Clips and masks are not part of this and must be popped by the cell
        // itself.
        m_painter.state = {};
        // Six cells fill the width of 300, and the margin of 9 centres a box of 32 in its 50. The
        // cell with count 7 starts at 59, 59. The height of 200 has room for four rows.
        m_painter.state.matrix = { 1, 0, 0, 1, m_count % 6 * 50.0 + 9, double(m_count / 6) * 50 + 9 };
        ++m_count;
        paint();
    }

private:
    Painter& m_painter;
    int m_count = 0;
};

} // namespace

TEST_F(RendererTest, DrawsAllThatThePainterKnows)
{
    const Ref<Texture> picture = Texture::fromBitmap(quarters());
    const Ref<Texture> round = disc();
    const Painter::Paint colors{ .texture = picture.get() };
    constexpr Rectangle box{ 0, 0, 32, 32 };
    const Ref<Bitmap> result = draw([&](Painter& painter) {
        Cells cell(painter);
        const auto turn = [&](double angle, double scale = 1) {
            const double sine = std::sin(angle) * scale, cosine = std::cos(angle) * scale;
            // Read from the right: the centre of the box goes to the origin, is turned and scaled
            // there, and goes back. The cell's own place is applied last.
            painter.state.matrix = painter.state.matrix * Matrix{ 1, 0, 0, 1, 16, 16 }
                * Matrix{ cosine, sine, -sine, cosine, 0, 0 } * Matrix{ 1, 0, 0, 1, -16, -16 };
        };
        cell([&] { painter.box(box, colors); });
        cell([&] {
            turn(0.5);
            painter.box(box, { .texture = picture.get(), .color = 0xFFFF80, .alpha = 0.7 });
        });
        cell([&] { // A part that is turned back.
            // The part is 16 x 32 in the texture and comes out as 32 x 16, which is the size it is
            // drawn at.
            const Ref<Texture> right = picture->part({ 16, 0, 16, 32 }, nullptr, true);
            painter.box({ 0, 0, 32, 16 }, { .texture = right.get() });
        });
        cell([&] { // A clip, also of what is turned.
            // Pushed before the turn, so the clip stays upright while the box in it is turned.
            painter.pushClip({ 4, 4, 24, 16 });
            turn(0.5, 1.5);
            painter.box(box, colors);
            painter.popClip();
        });
        cell([&] {
            // Each corner has its own colour, and the last one an alpha of 0, so the triangle
            // fades out towards it.
            const Painter::Corner corners[]
                = { { { 16, 0 }, {}, 0xFF0000 }, { { 32, 32 }, {}, 0x00FF00 }, { { 0, 32 }, {}, 0x0000FF, 0 } };
            painter.mesh(corners, std::vector<std::uint16_t>{ 0, 1, 2 }, {});
        });
        cell([&] { painter.box(box, { .texture = round.get(), .color = 0 }); });
        for (const char* mode : { "none", "add", "multiply", "screen", "erase", "below" })
            cell([&] {
                painter.box({ 0, 0, 32, 20 }, { .color = 0x4060A0 });
                painter.state.blend = BlendMode::named(mode);
                painter.box({ 4, 4, 24, 24 }, { .texture = round.get(), .color = 0xC0A060, .alpha = 0.8 });
            });
        for (const bool isInverted : { false, true })
            cell([&] { // A disc in a turned box.
                painter.beginMask(isInverted);
                // The inverted mask cuts out a smaller disc, which leaves a ring of the picture
                // around it.
                painter.box(isInverted ? Rectangle{ 8, 8, 16, 16 } : box, { .texture = round.get(), .threshold = 0.5 });
                painter.useMask();
                painter.beginMask(false);
                // The turn is meant for the mask alone, so the matrix is kept and put back before
                // the picture is painted.
                const Matrix upright = painter.state.matrix;
                turn(std::numbers::pi / 4, 0.85);
                painter.box(box, {});
                painter.useMask();
                painter.state.matrix = upright;
                painter.box(box, colors);
                // Two masks were begun, so two are popped.
                painter.popMask();
                painter.popMask();
            });
    });
    expectPicture(result, "painter");
}

TEST_F(RendererTest, DrawsLightsInTheCallsOfWhatTheyShineOn)
{
    const Ref<Texture> picture = Texture::fromBitmap(quarters());
    draw([&](Painter& painter) {
        for (const char* mode : { "normal", "add", "normal", "add" }) {
            painter.state.blend = BlendMode::named(mode);
            painter.box({ 0, 0, 32, 32 }, { .texture = picture.get() });
        }
    });
    // The two modes alternate, so a renderer that started a new call for each change of mode would
    // need four.
    EXPECT_EQ(Renderer::current().figures().calls, 1);
}

TEST_F(RendererTest, DrawsGreyImagesInTheCallsOfTheOthers)
{
    // The first three rows of the matrix are alike, so red, green and blue all get the same
    // brightness. The last row leaves the alpha as it is.
    const auto [red, green, blue] = ColorMatrixFilter::greyWeights;
    const Ref<ColorMatrixFilter> grey = make<ColorMatrixFilter>(
        list({ red, green, blue, 0, 0, red, green, blue, 0, 0, red, green, blue, 0, 0, 0, 0, 0, 1, 0 }));
    const Ref<Image> colored = make<Image>(Texture::fromBitmap(quarters())), plain = make<Image>(colored->texture());
    plain->filter(grey);
    plain->x(50);
    const auto picture = [&] {
        return draw([&](Painter& painter) {
            colored->render(painter);
            plain->render(painter);
        });
    };
    // x = 58 lies 8 pixels inside the second image, in its red quarter. The figures below belong
    // to the drawing made last, so they are read right after it.
    const unsigned shown = picture()->pixel(58, 8);
    EXPECT_EQ(Renderer::current().figures().calls, 1);
    EXPECT_EQ(picture()->pixel(8, 8), 0xFFE03030);
    // The tint is as good as white, so the two ways to grey can be compared, with a difference of
    // one step allowed.
    plain->color(0xFFFFFE); // What is tinted goes through the filter.
    const unsigned filtered = picture()->pixel(58, 8);
    EXPECT_GT(Renderer::current().figures().calls, 1);
    EXPECT_EQ(shown >> 8 & 0xFF, shown & 0xFF);
    EXPECT_NEAR(shown & 0xFF, filtered & 0xFF, 1);
}

TEST_F(RendererTest, Filters)
{
    const Ref<Texture> picture = Texture::fromBitmap(quarters()), round = disc();
    // This gray hides the constant of the same name inside the test. The default background of
    // draw still refers to the constant.
    const auto gray = make<ColorMatrixFilter>(), inverted = make<ColorMatrixFilter>();
    gray->adjustSaturation(-1);
    inverted->invert();
    const auto waves = make<WaveFilter>();
    waves->addLinear(0.04, 0.5, 20, 90);
    waves->addRadial();
    const auto chain = make<FilterChain>();
    // The order counts: the glow is added after the colours are gone, so it stays coloured itself.
    chain->addFilter(gray);
    chain->addFilter(make<GlowFilter>(0x00FFFF, 3, 1));
    const auto cached = make<GlowFilter>(0xFF0000, 3, 1, 1);
    cached->cache();
    // The cached filter comes twice, so that its second use is drawn as well.
    const std::vector<Ref<Filter>> filters{ gray, inverted, make<BlurFilter>(1, 1), make<BlurFilter>(8, 0),
        make<GlowFilter>(0xFFFF00, 2, 2), make<DropShadowFilter>(), waves, chain, cached, cached };
    const Ref<Bitmap> result = draw([&](Painter& painter) {
        Cells cell(painter);
        for (const Ref<Filter>& filter : filters)
            cell([&] {
                painter.state.alpha = 0.9;
                // A refused layer has not been begun. Going on to endLayer would leave the painter
                // out of step.
                if (!painter.beginLayer({ 0, 0, 32, 32 }, *filter))
                    return;
                painter.box({ 0, 0, 32, 32 }, { .texture = picture.get() });
                painter.box({ 8, 8, 16, 16 }, { .texture = round.get() });
                painter.endLayer();
            });
    });
    expectPicture(result, "filters");
}

TEST_F(RendererTest, SmoothsSlantedEdgesWhereAFilterAsksForDetail)
{
    const auto mixedPixels = [&](double detail) {
        // The mask is wider than the quad and half as high, so it gives the lower edge and the
        // quad gives the others. Both kinds of edge are slanted.
        const Ref<Quad> quad = make<Quad>(40, 40), mask = make<Quad>(80, 20);
        quad->x(20);
        quad->rotation(0.3);
        quad->mask(mask); // It turns with the quad.
        // The chain has no filters in it, so nothing but the detail of the layer can change the
        // edges.
        quad->filter(make<FilterChain>());
        quad->filter()->detail = detail;
        const Ref<Bitmap> picture = draw([&](Painter& painter) { quad->render(painter); });
        int mixed = 0;
        for (int y = 0; y < 40; ++y)
            for (int x = 0; x < 64; ++x)
                mixed += picture->pixel(x, y) != picture->pixel(0, 63) && picture->pixel(x, y) != ~0u;
        return mixed;
    };
    EXPECT_EQ(mixedPixels(1), 0);
    EXPECT_GT(mixedPixels(2), 40);
}

TEST_F(RendererTest, DrawsIntoTextures)
{
    const Ref<TextureRoot> root = TextureRoot::empty(20, 10);
    const auto paint = [&](const Rectangle& box, unsigned color, bool clears) {
        Painter painter({ 0, 0, 20, 10 });
        // The inverted mask keeps the upper half free, so paint lands in the rows 5 to 9 alone. A
        // picture that came out upside down would have its colour in row 4 and none in row 9.
        painter.beginMask(true); // Masks work here as on the screen, and leave nothing behind.
        painter.box({ 0, 0, 20, 5 }, {});
        painter.useMask();
        painter.box(box, { .color = color, .alpha = 0.5 });
        painter.popMask();
        Renderer::current().draw(painter, root, clears);
        return Renderer::current().picture(root);
    };
    paint({ 0, 0, 10, 10 }, 0xFF0000, false);
    const Ref<Bitmap> both = paint({ 10, 0, 10, 10 }, 0x0000FF, false);
    // The bitmap gives the colour undivided: full red with an alpha of one half. The red is still
    // there because the second pass did not clear.
    EXPECT_EQ(both->pixel(0, 9), 0x80FF0000);
    EXPECT_EQ(both->pixel(19, 9), 0x800000FF);
    EXPECT_EQ(both->pixel(0, 4), 0u);
    const Ref<Bitmap> shown = draw(
        [&](Painter& painter) {
            painter.box({ 0, 0, 20, 10 }, { .texture = Texture::of(root).get() });
        },
        0);
    // Over black the half-transparent red becomes 0x80.
    EXPECT_EQ(shown->pixel(0, 9), 0xFF800000);
    // The last pass clears first, so the red half is gone.
    EXPECT_EQ(paint({ 10, 0, 10, 10 }, 0x0000FF, true)->pixel(0, 9), 0u);
}

TEST_F(RendererTest, TellsWhatItDrawsWith)
{
    EXPECT_NE(Renderer::current().driver().find("OpenGL ES 3"), std::string::npos);
    // OpenGL ES 3.0 guarantees textures of at least this size.
    EXPECT_GE(Renderer::current().largestTexture(), 2048);
}

TEST_F(RendererTest, KeepsNodesAsTheyWere)
{
    // At a scale of 2 the texture has 40 x 20 pixels, though it reports a width of 20.
    const auto texture = make<RenderTexture>(20, 10, true, 2);
    const auto node = make<Quad>(4, 4, 0xFF0000);
    node->x(5);
    node->scale(2);
    node->visible(false);
    // Drawn although it is invisible, and at its own place: from 5 to 13 units, which is 10 to 26
    // pixels.
    texture->draw(node);
    node->color(0x00FF00);
    // The given matrix takes the place of the node's own, so the box covers 16 to 20 units and is
    // not doubled. The new colour must not reach the earlier drawing.
    texture->draw(node, Matrix{ 1, 0, 0, 1, 16, 0 }, 0.5);
    const Ref<Bitmap> result = Renderer::current().picture(texture->root());
    // From pixel 10 of the first box to pixel 40 of the second makes 30. The taller first box
    // gives the height of 16.
    EXPECT_EQ(result->visibleBounds(), (Rectangle{ 10, 0, 30, 16 }));
    EXPECT_EQ(result->pixel(25, 15), 0xFFFF0000);
    EXPECT_EQ(result->pixel(39, 7), 0x8000FF00);
    EXPECT_EQ(texture->width(), 20);
    texture->clear(0x0000FF, 0.5);
    EXPECT_EQ(Renderer::current().picture(texture->root())->pixel(25, 15), 0x800000FF);

    // The device tells of the loss through this callback, which has to be set before loseContext
    // so that the renderer hears of it.
    device.onContextLost = [] { Renderer::current().lose(); };
    EXPECT_FALSE(texture->isLost());
    device.loseContext();
    EXPECT_TRUE(texture->isLost());
}

namespace {

// A KTX file of evenly coloured blocks, with all its smaller levels.
std::string compressed(int width, int height)
{
    const auto number = [](std::uint32_t value) { return std::string(reinterpret_cast<const char*>(&value), 4); };
    // The number of times the longer side can be halved down to 1, counting the full size: 20
    // gives 5 levels, namely 20, 10, 5, 2 and 1.
    const std::uint32_t levels = std::bit_width(unsigned(std::max(width, height)));
    std::string file = "\xABKTX 11\xBB\r\n\x1A\n" + number(0x04030201) + number(0) + number(1) + number(0)
        + number(0x9274) + number(0x1907) + number(width) + number(height) + number(0) + number(0) + number(1)
        + number(levels) + number(4) + "note";
    // The length is given because the zero bytes would otherwise end the string early.
    const std::string block("\xFF\x00\x88\x00\x00\x00\x00\x00", 8); // The colour: red, no green, half blue.
    for (std::uint32_t level = 0; level < levels; ++level) {
        // Blocks cover 4 x 4 pixels and sizes are rounded up: 20 x 10 takes 5 * 3 = 15 blocks, or
        // 120 bytes. Small levels still take one whole block.
        const int blocks = ((std::max(1, width >> level) + 3) / 4) * ((std::max(1, height >> level) + 3) / 4);
        file += number(blocks * 8);
        for (int index = 0; index < blocks; ++index)
            file += block;
    }
    return file;
}

} // namespace

TEST_F(RendererTest, TakesCompressedPictures)
{
    const std::string file = compressed(20, 10);
    const Ref<Texture> texture = Texture::fromPicture(file);
    EXPECT_EQ(texture->width(), 20);
    const Ref<Bitmap> result = draw([&](Painter& painter) {
        painter.box({ 0, 0, 20, 10 }, { .texture = texture.get() });
    });
    EXPECT_EQ(result->pixel(19, 9), 0xFFFF028A);
    // Cut off anywhere after the identifier of 12 bytes, in the header or within a level, the file
    // must be refused.
    for (std::size_t size = 12; size < file.size(); size += 7)
        EXPECT_THROW(Texture::fromPicture(file.substr(0, size)), Error) << size;
    // The header ends at byte 64: 12 bytes of identifier and 13 numbers of 4 bytes. One byte of it
    // is changed at a time, and either a texture or an Error will do. Another exception or a crash
    // fails the test.
    for (std::size_t place = 12; place < 64; ++place) {
        std::string damaged = file;
        damaged[place] = static_cast<char>(damaged[place] ^ 0x5A);
        try {
            Texture::fromPicture(damaged);
        } catch (const Error&) { // Whatever comes out, nothing may go wild.
        }
    }
}

TEST_F(RendererTest, ColorsAlikeInMemory)
{
    const auto filter = make<ColorMatrixFilter>();
    filter->adjustHue(95 / 180.0);
    filter->adjustSaturation(-0.1);
    filter->adjustContrast(-0.57);
    filter->adjustBrightness(-0.2);
    const Ref<Bitmap> picture = quarters();
    // One texture holds the plain picture for the filter on the graphics card, the other what the
    // filter made of it in memory.
    const Ref<Texture> before = Texture::fromBitmap(picture), after = Texture::fromBitmap(filter->applied(picture));
    const Ref<Bitmap> result = draw([&](Painter& painter) {
        ASSERT_TRUE(painter.beginLayer({ 0, 0, 32, 32 }, *filter));
        painter.box({ 0, 0, 32, 32 }, { .texture = before.get() });
        painter.endLayer();
        painter.box({ 40, 0, 32, 32 }, { .texture = after.get() });
    });
    // Compares red, green and blue of two differently coloured quarters. A difference of one step
    // is allowed for rounding.
    for (const int shift : { 0, 8, 16 })
        for (const int corner : { 0, 31 })
            EXPECT_NEAR(result->pixel(corner, 0) >> shift & 0xFF, result->pixel(40 + corner, 0) >> shift & 0xFF, 1);
}

TEST_F(RendererTest, SurvivesALostContext)
{
    device.onContextLost = [] { Renderer::current().lose(); };
    // Four kinds of content that a loss treats differently: a packed picture, one that was drawn
    // into, glyphs written from memory and one with its own way to be restored.
    const Ref<Texture> packed = Texture::fromPicture(quarters()->toPng(), true),
                       drawn = Texture::of(TextureRoot::empty(32, 32)),
                       glyphs = Texture::of(TextureRoot::glyphs(33, 33)), redrawn = Texture::fromBitmap(quarters());
    const unsigned char alphas[] = { 255, 128, 0, 255 };
    const auto fill = [](const Value& root) {
        Painter painter({ 0, 0, 32, 32 });
        painter.box({ 8, 8, 16, 16 }, {});
        Renderer::current().draw(painter, root.to<Ref<TextureRoot>>(), true);
    };
    fill(drawn->root());
    int restored = 0;
    // Set before the loss, as it is what brings the drawn square back. Without it, the picture
    // that the texture was made from could at best return.
    redrawn->root()->onRestore = [&](const Value& root) {
        ++restored;
        fill(root);
    };
    fill(redrawn->root());
    const auto show = [&] {
        return draw([&](Painter& painter) {
            double x = 0;
            for (const Ref<Texture>& texture : { packed, drawn, glyphs, redrawn }) {
                painter.box({ x, 0, 32, 32 }, { .texture = texture.get(), .isSmooth = false });
                x += 40;
            }
        });
    };
    // Uploads the glyphs while they are still empty, so that the write below has to reach a
    // texture already on the card.
    show();
    glyphs->root()->write(31, 31, 2, 2, alphas); // The change comes later than the first upload.
    const Ref<Bitmap> before = show();
    // The texture of 33 is squeezed into 32 pixels, so the last pixel shows texel 32, where the
    // last alpha of 255 was written.
    EXPECT_EQ(before->pixel(80 + 31, 31), 0xFFFFFFFF);
    EXPECT_EQ(before->pixel(40 + 16, 16), 0xFFFFFFFF);

    device.loseContext();
    const Ref<Bitmap> after = show();
    EXPECT_EQ(restored, 1);
    EXPECT_EQ(after->pixel(40 + 16, 16), 0xFF000000 | gray); // Nobody drew it again.
    // The drawn texture is expected to be lost, so its cell is copied over from the earlier
    // picture. After that, the two pictures must be equal in all pixels.
    after->draw(*before->part(40, 0, 32, 32), 40, 0);
    EXPECT_EQ(after->pixels, before->pixels);
}

TEST_F(RendererTest, FreesWhatNobodyUses)
{
    // One frame is drawn first, so that the count starts from what the renderer holds anyway.
    draw([](Painter&) {});
    const std::size_t before = Renderer::current().figures().textureBytes;
    const Ref<Texture> texture = Texture::fromPicture(quarters(64)->toPng());
    const auto blur = make<BlurFilter>();
    draw([&](Painter& painter) {
        ASSERT_TRUE(painter.beginLayer({ 0, 0, 64, 64 }, *blur));
        painter.box({ 0, 0, 64, 64 }, { .texture = texture.get() });
        painter.endLayer();
    });
    // At least the texture and a layer of the same size, each 64 * 64 pixels of 4 bytes.
    EXPECT_GE(Renderer::current().figures().textureBytes, before + 2 * 64 * 64 * 4);
    texture->dispose();
    // The texture is disposed of by hand, but the blur's layer is released by the renderer itself,
    // which has two frames without a layer to do so.
    draw([](Painter&) {});
    draw([](Painter&) {});
    EXPECT_EQ(Renderer::current().figures().textureBytes, before);
}
