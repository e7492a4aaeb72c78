/*
 * Draws the special kinds of nodes, which are pies, masks, turned cards and batches, into one
 * scene and compares it with a stored picture. It also checks that the scene comes back after the
 * graphics context is lost, and that the display of costs shows up for developers alone. Nodes are
 * hung into the stage first, and screen.draw() then renders them.
 */
#include "device/hand/hand_device.h"
#include "display/expect_picture.h"
#include "display/mesh_batch.h"
#include "display/pie.h"
#include "display/renderer.h"
#include "display/sprite3d.h"
#include "display/stage.h"
#include "object/statics.h"

#include <numbers>

namespace {

class Nodes : public testing::Test {
protected:
    ~Nodes() override { Statics::reset(Lifetime::Run); }

    // The device has to be declared before the screen, as members are set up in this order and the
    // reference asks for the current screen.
    HandDevice device{ HandDevice::Options{ .width = 240, .height = 120, .package = "package", .hasGpu = true } };
    Screen& screen = Screen::current();
};

} // namespace

TEST_F(Nodes, Draw)
{
    const auto bitmap = make<Bitmap>(32, 32);
    // Red grows to the right and green downwards, up to 31 * 8 = 248, with blue stripes across, so
    // that a shifted, turned or mirrored texture shows.
    for (int y = 0; y < 32; ++y)
        for (int x = 0; x < 32; ++x)
            bitmap->pixel(
                x, y, 0xFF000000 | unsigned(x * 8) << 16 | unsigned(y * 8) << 8 | ((x + y) % 8 < 4 ? 0 : 0xFF));
    const Ref<Texture> texture = Texture::fromBitmap(bitmap);

    double x = 4;
    for (const double ratio : { 0.00001, 0.1, 0.125, 0.3, 0.6, 1.0 }) {
        const auto pie = make<Pie>(32, 32, ratio == 0.3 ? 0xFF8080 : 0xFFFFFF);
        pie->texture(ratio == 0.6 ? nullptr : texture);
        pie->ratio(ratio);
        pie->x(x);
        pie->y(4);
        x += 40;
        screen.classic->addChild(pie);
    }

    const auto masked = make<Image>(texture);
    const auto mask = make<Pie>(32, 32);
    mask->ratio(0.4);
    masked->mask(mask);
    masked->x(4);
    masked->y(44);
    screen.classic->addChild(masked);

    x = 60;
    for (const double angle : { 0.0, 0.8, 2.5 }) {
        const auto card = make<Sprite3D>();
        card->addChild(make<Image>(texture));
        // The pivot is the centre of the 32 x 32 image, so the cards turn in place.
        card->pivotX(16);
        card->pivotY(16);
        card->x(x);
        card->y(60);
        card->rotationX(angle / 2);
        card->rotationY(angle);
        card->rotation(angle / 4);
        x += 40;
        screen.classic->addChild(card);
    }

    const auto image = make<Image>(texture);
    const auto batch = make<MeshBatch>(), both = make<MeshBatch>();
    batch->addImage(image);
    image->alpha(0.5);
    image->x(10);
    image->rotation(std::numbers::pi / 4);
    // The same image goes in a second time, now moved, turned and with half its alpha.
    batch->addImage(image, 0.5);
    both->addBatch(batch);
    both->addBatch(batch, 1, Matrix{ 0.5, 0, 0, 0.5, 40, 0 });
    both->x(170);
    both->y(44);
    screen.classic->addChild(both);
    // The turned image reaches 32 / √2 = 22.63 to both sides of x = 10, so the left end is at
    // -12.63. The halved copy ends at 40 + 32.63 / 2 = 56.31, which makes 68.94.
    EXPECT_NEAR(both->width(), 40 + (10 + 32 / std::numbers::sqrt2) / 2 + 32 / std::numbers::sqrt2 - 10, 1e-9);

    screen.classic->background = 0x404040;
    screen.draw();
    expectPicture(Renderer::current().picture(), "nodes");
    // All textures went with the context, yet the next frame must match the same stored picture.
    device.loseContext();
    screen.draw();
    expectPicture(Renderer::current().picture(), "nodes");
}

TEST_F(Nodes, ShowWhatAFrameCosts)
{
    const auto press = [&] {
        device.input(KeyPress{ .code = 123 });
        device.step(20);
        screen.draw();
        return screen.typing->numChildren();
    };
    EXPECT_EQ(press(), 0); // Players don't see the costs.
    screen.isDeveloping = true;
    EXPECT_EQ(press(), 1);
    // The same key takes the display away again.
    EXPECT_EQ(press(), 0);
}
