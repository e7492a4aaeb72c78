/*
 * Checks what the painter records and how the batcher joins it, mostly without a graphics card.
 * Nodes and tests give boxes, meshes, clips, masks and layers to a painter, which applies its
 * state, cuts or drops what can't be seen and keeps a list of draws. print() turns that list into
 * text to compare, while drawCalls() and Batcher tell how few calls remain. State, clips, masks
 * and layers apply to what is painted after them, so the order of the calls is part of each test.
 */
#include "display/painter.h"

#include "device/hand/hand_device.h"
#include "display/mesh_batch.h"

#include <gtest/gtest.h>

#include <numbers>

namespace {

// The content doesn't matter here, as the tests look at the list of draws and not at pixels.
Ref<Texture> picture(int width = 10, int height = 10) { return Texture::of(TextureRoot::empty(width, height)); }

std::string printed(const std::function<void(Painter&)>& draw)
{
    Painter painter({ 0, 0, 100, 100 });
    draw(painter);
    return painter.print();
}

} // namespace

TEST(Painter, PrintsWhatItDraws)
{
    const Ref<Texture> texture = picture(20, 10);
    Painter painter({ 0, 0, 100, 100 });
    painter.box({ 1, 2, 20, 10 }, { .texture = texture.get() });
    // Doubled and moved by 50, the box of 10 x 10 becomes "50 0 20 20". The printed colour is
    // multiplied by the alpha: red at one half gives #80000080.
    painter.state.matrix = { 2, 0, 0, 2, 50, 0 };
    painter.state.alpha = 0.5;
    painter.state.blend = BlendMode::named("add");
    painter.box(
        { 0, 0, 10, 10 }, { 0.5, 0, 0.5, 1 }, { .texture = texture.get(), .color = 0xFF0000, .isSmooth = false });
    painter.state = {};
    // A quarter turn: x becomes 40 - y and y becomes 40 + x. The corner (10, 5) lands on 35, 50,
    // and the corners are printed row by row.
    painter.state.matrix = { 0, 1, -1, 0, 40, 40 };
    painter.box({ 0, 0, 10, 5 }, {});
    // Through the same turn these corners land on (40, 40), (40, 44) and (36, 40), hence the
    // bounds "36 40 4 4".
    const Painter::Corner corners[] = { { { 0, 0 }, {} }, { { 4, 0 }, {} }, { { 0, 4 }, {} } };
    painter.mesh(corners, std::vector<std::uint16_t>{ 0, 1, 2 }, {});
    EXPECT_EQ(painter.print(),
        "box 1 2 20 10 texture 1 from 0 0 20 10\n"
        "box 50 0 20 20 texture 1 from 10 0 20 10 pixelated #80000080 blend add\n"
        "quad 40 40 40 50 35 40 35 50\n"
        "mesh 36 40 4 4 triangles 1\n");
}

TEST(Painter, GivesTrimmedPicturesTheirEdgesBack)
{
    // The negative offset tells how much was trimmed, so the picture is drawn 4 to the right and 2
    // down, and the scale applies to that gap too.
    const Rectangle frame{ -4, -2, 20, 10 }; // The frame has ten by five pixels left.
    const Ref<Texture> trimmed = picture(10, 5)->part({ 0, 0, 10, 5 }, &frame);
    const auto image = make<Image>(trimmed);
    const auto draw = [&](Painter& painter) { image->render(painter); };
    EXPECT_EQ(printed(draw), "box 4 2 10 5 texture 1 from 0 0 10 5\n");
    image->scale(2);
    EXPECT_EQ(printed(draw), "box 8 4 20 10 texture 1 from 0 0 10 5\n");

    // The image is 40 x 20 now. Its corners stay 8 wide and 4 high, which leaves 24 x 12 for the
    // middle. On the left, 4 of the 8 were trimmed, so that column starts at 4. On the right, the
    // picture ends at 14 of the frame, 2 past the grid's edge at 12.
    image->scale9Grid(Rectangle{ 8, 4, 4, 2 }); // The corners keep their size, the trimmed edge included.
    EXPECT_EQ(printed(draw),
        "box 4 2 4 2 texture 1 from 0 0 4 2\n"
        "box 8 2 24 2 texture 1 from 4 0 8 2\n"
        "box 32 2 2 2 texture 1 from 8 0 10 2\n"
        "box 4 4 4 12 texture 1 from 0 2 4 4\n"
        "box 8 4 24 12 texture 1 from 4 2 8 4\n"
        "box 32 4 2 12 texture 1 from 8 2 10 4\n"
        "box 4 16 4 1 texture 1 from 0 4 4 5\n"
        "box 8 16 24 1 texture 1 from 4 4 8 5\n"
        "box 32 16 2 1 texture 1 from 8 4 10 5\n");
}

TEST(Painter, DropsWhatDoesNotShow)
{
    const Ref<Texture> disposed = picture();
    disposed->dispose();
    EXPECT_EQ(printed([&](Painter& painter) {
        // A box that merely touches the edge of the view counts as outside. The same goes for the
        // clip below.
        painter.box({ 100, 0, 10, 10 }, {});
        painter.box({ 0, 0, 10, 10 }, { .alpha = 0 });
        // NaN compares false with everything, so a plain check for a size of zero or less would
        // let it through.
        painter.box({ 0, 0, NAN, 10 }, {});
        painter.box({ 0, 0, 10, 0 }, {});
        painter.box({ 0, 0, 10, 10 }, { .texture = disposed.get() });
        const Painter::Corner corners[3] = {};
        painter.mesh(corners, std::vector<std::uint16_t>{ 0, 1, 3 }, {}); // The fourth corner is missing.
        painter.pushClip({ 0, 0, 5, 5 });
        painter.box({ 5, 0, 10, 10 }, {});
        painter.popClip();
        const auto batch = make<MeshBatch>();
        batch->addImage(make<Image>(nullptr));
        batch->render(painter);
    }),
        "");
}

TEST(Painter, ForgetsWhatAnOpaquePictureHides)
{
    HandDevice device;
    const auto bitmap = make<Bitmap>(200, 100, 0xFF123456); // The right half has a hole.
    bitmap->pixel(150, 50, 0x80123456);
    Ref<Texture> both;
    Texture::fromPictureLater(
        bitmap->toPng(), [&](const Ref<Texture>& texture, const std::string&) { both = texture; });
    // The texture arrives during this step, and the lines below need it.
    device.step();
    const auto opaque = make<Image>(both->part({ 0, 0, 100, 100 })),
               holed = make<Image>(both->part({ 100, 0, 100, 100 }));

    // A small box is painted first and the image over it. One draw left means that the image,
    // which fills the whole view, made the box needless.
    const auto drawn = [](const Ref<Image>& image, const std::function<void(Painter&)>& prepare = nullptr) {
        Painter painter({ 0, 0, 100, 100 });
        painter.box({ 0, 0, 10, 10 }, {});
        if (prepare)
            prepare(painter);
        image->render(painter);
        return painter.list().draws.size();
    };
    EXPECT_EQ(drawn(opaque), 1u);
    // A single translucent pixel is enough to keep what lies below.
    EXPECT_EQ(drawn(holed), 2u);
    EXPECT_EQ(drawn(opaque, [](Painter& painter) { painter.state.alpha = 0.9; }), 2u);
    // Moved by one unit, the image leaves a strip of the box uncovered.
    EXPECT_EQ(drawn(opaque, [](Painter& painter) { painter.state.matrix.tx = 1; }), 2u);
    EXPECT_EQ(drawn(opaque, [](Painter& painter) { painter.pushClip({ 0, 0, 50, 50 }); }), 2u);
    EXPECT_EQ(drawn(opaque, [](Painter& painter) { painter.state.blend = BlendMode::named("add"); }), 2u);
    both->dispose();
    // The disposed picture is dropped and must not have taken the box with it.
    EXPECT_EQ(drawn(opaque), 1u) << "the box below it";
}

TEST(Painter, CutsUprightBoxesAndClipsOthers)
{
    const Ref<Texture> texture = picture();
    EXPECT_EQ(printed([&](Painter& painter) {
        // Nested clips intersect: what remains is 50 x 8, starting at 5, 0.
        painter.pushClip({ 5, 0, 50, 50 });
        painter.pushClip({ 0, 0, 100, 8 });
        painter.box({ 0, 0, 10, 10 }, { .texture = texture.get() });
        // The left half on the screen is the right half of the texture, so the cut box runs from 5
        // back to 0.
        painter.state.matrix = { -1, 0, 0, 1, 10, 0 }; // A mirrored box
        painter.box({ 0, 0, 10, 10 }, { .texture = texture.get() });
        // Swapped axes can't be cut by adjusting edges and texture coordinates in this way, so the
        // quad stays whole and carries the clip with it.
        painter.state.matrix = { 0, 1, 1, 0, 0, 0 };
        painter.box({ 0, 0, 10, 10 }, { .texture = texture.get() });
        // It covers 10 to 20 across and 1 to 6 down, so it needs no clip.
        painter.box({ 1, 10, 5, 10 }, { .texture = texture.get() }); // A box wholly inside.
        painter.popClip();
        painter.popClip();
    }),
        "box 5 0 5 8 texture 1 from 5 0 10 8\n"
        "box 5 0 5 8 texture 1 from 5 0 0 8\n"
        "quad 0 0 0 10 10 0 10 10 texture 1 from 0 0 10 10 clip 5 0 50 8\n"
        "quad 10 1 10 6 20 1 20 6 texture 1 from 0 0 10 10\n");
}

TEST(Painter, NestsMasks)
{
    const Ref<Texture> texture = picture();
    EXPECT_EQ(printed([&](Painter& painter) {
        // A mask is opened, painted, put to use and popped. The levels count up: the inner mask is
        // drawn inside 1 and marks 2.
        painter.beginMask(false);
        painter.box({ 10, 10, 20, 20 }, { .texture = texture.get(), .alpha = 0 }); // The box's shape counts.
        painter.useMask();
        painter.beginMask(true);
        // Cut to the outer mask, the box starts at 10 of 15, which is 6.67 of the 10 texture
        // pixels.
        painter.box({ 0, 0, 15, 15 }, { .texture = texture.get(), .threshold = 0.5 });
        painter.useMask();
        // An inverted mask can't narrow the box, so this is cut to the bounds of the outer one and
        // drawn inside 1 but outside 2.
        painter.box({ 0, 0, 100, 20 }, {});
        // Popping wipes the marks, so that the next mask on this level starts without them.
        painter.popMask();
        painter.box({ 20, 0, 100, 20 }, {});
        painter.popMask();
        painter.box({ 50, 50, 10, 10 }, {});
    }),
        "box 10 10 20 20 marks 1\n"
        "box 10 10 5 5 texture 1 from 6.67 6.67 10 10 threshold 0.5 inside 1 marks 2\n"
        "box 10 10 20 10 inside 1 outside 2\n"
        "box 10 10 5 5 wipes 2\n"
        "box 20 10 10 10 inside 1\n"
        "box 10 10 20 20 wipes 1\n"
        "box 50 50 10 10\n");
}

TEST(Painter, DrawsFilteredNodesIntoLayers)
{
    const auto blur = make<BlurFilter>(0.25, 0.25); // The blur reaches 3 units.
    EXPECT_EQ(printed([&](Painter& painter) {
        painter.state.alpha = 0.5;
        painter.state.matrix = { 2, 0, 0, 2, 0, 0 };
        // On the screen the box covers 80 to 140, and the blur reaches 3 * 2 = 6 further, so the
        // layer starts at 74, 14. It is shown up to the view's edge at 100, but holds 6 more, 32
        // in all, since the blur near the edge draws on them.
        ASSERT_TRUE(painter.beginLayer({ 40, 10, 30, 10 }, *blur));
        // Inside the layer the box has its full colour. The alpha of 0.5 is applied once, to the
        // finished layer.
        painter.box({ 40, 10, 30, 10 }, {});
        painter.endLayer();
        // After a refusal there is no layer to end, so endLayer must not be called.
        EXPECT_FALSE(painter.beginLayer({ 60, 0, 10, 10 }, *blur)); // The layer is out of sight.
        painter.box({ 0, 0, 1, 1 }, {});
    }),
        "box 74 14 26 32 layer 1 #80808080\n"
        "box 0 0 2 2 #80808080\n"
        "layer 1 BlurFilter 74 14 32 32\n"
        "  box 80 20 26 20\n");
}

namespace {

// A bag: cells side by side, of several pictures each, in the order in which a tree draws them.
int callsFor(int columns, int rows, int texturesInCell, double overlap)
{
    // Textures of their own for each place in the cell, so that the number of calls tells how well
    // the cells were joined.
    std::vector<Ref<Texture>> textures;
    for (int index = 0; index < texturesInCell; ++index)
        textures.push_back(picture());
    Painter painter({ 0, 0, 1000, 1000 });
    for (int cell = 0; cell < columns * rows; ++cell)
        for (const Ref<Texture>& texture : textures)
            painter.box(
                { cell % columns * 80.0, double(cell / columns) * 80, 80 + overlap, 80 }, { .texture = texture.get() });
    return painter.drawCalls();
}

} // namespace

TEST(Batcher, DrawsCellsLikeOne)
{
    // Cells that merely touch don't overlap, so 300 boxes fall into one call for each of the 5
    // textures.
    EXPECT_EQ(callsFor(10, 6, 5, 0), 5);
    // With a shared strip of one unit, the second cell's first picture must cover the first cell's
    // last, and nothing can be joined.
    EXPECT_EQ(callsFor(2, 1, 3, 1), 6); // The draws overlap, so the order counts.

    // Weapons and armour have icons of their own between the same ground and the same rim.
    const Ref<Texture> ground = picture(), weapon = picture(), armour = picture();
    Painter painter({ 0, 0, 1000, 1000 });
    for (int cell = 0; cell < 12; ++cell)
        for (const Ref<Texture>& texture : { ground, cell < 5 ? weapon : armour, weapon, ground })
            painter.box({ cell * 80.0, 0, 80, 80 }, { .texture = texture.get() });
    // One call each for the ground, the armour, the weapons and the rim. The weapons in the first
    // five cells can wait for the later weapon call, as no armour lies in those cells.
    EXPECT_EQ(painter.drawCalls(), 4);
}

TEST(Batcher, KeepsTheOrderOfWhatOverlaps)
{
    // Random boxes of a few textures: each must come after all that it covers.
    const Ref<Texture> textures[] = { picture(), picture(), picture() };
    std::uint32_t state = 1;
    // The low bits of such a generator repeat after short periods, so they are shifted out.
    const auto random = [&](int limit) { return ((state = state * 1664525 + 1013904223) >> 8) % limit; };
    for (const std::uint32_t count : { 2000, 60, 60, 60, 60 }) { // Few calls are joined once more.
        DrawList list;
        list.start({ 0, 0, 1000, 1000 });
        for (std::uint32_t index = 0; index < count; ++index) {
            // 960 keeps the boxes of 40 inside the view. The few boxes are crowded into 250, so
            // that many of them overlap.
            const std::uint32_t space = count == 2000 ? 960 : 250;
            const auto x = static_cast<float>(random(space)), y = static_cast<float>(random(space));
            // Four vertices for each draw let a draw's number be read back as its vertex index
            // divided by 4.
            Draw draw{ .key = {}, .box = { x, y, x + 40, y + 40 }, .firstVertex = index * 4 };
            draw.key.source.picture = random(4);
            list.draws.push_back(draw);
        }
        Batcher batcher;
        batcher.batch(list);
        EXPECT_LT(batcher.calls.size(), count / 2);

        std::vector<std::uint32_t> order;
        // Each box has six indices, and the first of them is enough to tell which draw it belongs
        // to.
        for (std::size_t index = 0; index < batcher.indices.size(); index += 6)
            order.push_back(batcher.indices[index] / 4);
        ASSERT_EQ(order.size(), list.draws.size());
        // If the batcher puts draw 5 before draw 3, their boxes must not overlap.
        for (std::size_t later = 0; later < order.size(); ++later)
            for (std::size_t earlier = 0; earlier < later; ++earlier)
                ASSERT_TRUE(order[earlier] < order[later]
                    || !list.draws[order[earlier]].box.overlaps(list.draws[order[later]].box));
        for (const Batcher::Call& call : batcher.calls)
            for (std::uint32_t index = 0; index < call.indexCount; ++index) {
                const auto& picture = list.draws[batcher.indices[call.firstIndex + index] / 4].key.source.picture;
                // Draws without a picture may join a call that has one, but two different pictures
                // must not share a call.
                EXPECT_TRUE(!picture || picture == call.key.source.picture);
            }
    }
}

TEST(BlendMode, IsRegisteredByFactors)
{
    const BlendMode& mode = BlendMode::registerMode("one_one", "one", "one");
    // A name that is taken keeps its first factors, and the second registration returns the same
    // object.
    EXPECT_EQ(&BlendMode::registerMode("one_one", "zero", "zero"), &mode);
    EXPECT_EQ(mode.equation(), BlendMode::named("add")->equation());
    EXPECT_THROW(BlendMode::registerMode("x", "half", "one"), Error);
    // The failed registration must leave no half-made mode behind.
    EXPECT_EQ(BlendMode::named("x"), nullptr);
}
