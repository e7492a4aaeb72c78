// A scene of all that the game draws: seen without any display attached, and measured without a window.

#include "device/hand/hand_device.h"
#include "display/expect_picture.h"
#include "display/filter.h"
#include "display/quad.h"
#include "display/renderer.h"
#include "display/stage.h"
#include "display/text/text_field.h"
#include "object/statics.h"

#include <SDL.h>

#include <cstdlib>

namespace {

Ref<Texture> framed() // A rim of eight pixels that keeps its width.
{
    const auto bitmap = make<Bitmap>(24, 24, 0xFF2A3350);
    // edge is the distance to the nearest side: 0 gives the dark outline, 1 to 3 the bright band,
    // and from 4 on the fill stays. All of it lies in the outer eight pixels, which the panel's
    // grid leaves unstretched (24 = 8 + 8 + 8).
    for (int y = 0; y < 24; ++y)
        for (int x = 0; x < 24; ++x)
            if (const int edge = std::min({ x, y, 23 - x, 23 - y }); edge < 4)
                bitmap->pixel(x, y, edge < 1 ? 0xFF5A3A10 : 0xFFE0B050);
    return Texture::fromBitmap(bitmap);
}

Ref<TextField> words(const char* text, double width, double size, unsigned color)
{
    const auto field = make<TextField>(width, size * 1.5, text, TextFormat{ .size = size, .color = color });
    // Otherwise a hit on a row would find its text and not the Quad behind it, which measure()
    // expects.
    field->touchable(false);
    return field;
}

class Scene : public testing::Test {
protected:
    explicit Scene(bool hasGpu = false) : device(HandDevice::Options{ .width = 300, .height = 200, .hasGpu = hasGpu })
    {
        panel->scale9Grid(Rectangle{ 8, 8, 8, 8 });
        panel->x(10);
        panel->y(10);
        panel->width(280);
        panel->height(180);
        title->x(30);
        title->y(20);
        title->filter(make<GlowFilter>(0xC04000, 1.5, 1));
        for (int row = 0; row < 5; ++row) {
            // Rows are 28 high and start 30 apart, so five of them reach 4 * 30 + 28 = 148, the
            // height that measure() expects. The Quad must stay child 0, because measure() picks
            // it by that index.
            const auto line = make<Sprite>();
            line->addChild(make<Quad>(150, 28, row % 2 ? 0x40507A : 0x506494));
            line->addChild(words(("金币 " + std::to_string(row + 1) + "00").c_str(), 150, 18, 0xFFFFFF));
            line->y(row * 30);
            list->addChild(line);
        }
        list->x(30);
        list->y(45); // The list is moved up by half a row, behind ...
        // The mask counts in the list's own coordinates: 15 to 105 there is 60 to 150 on the
        // stage, which cuts into row 0 and row 3.
        const auto window = make<Quad>(150, 90);
        window->y(15);
        list->mask(window);
        light->x(200);
        light->y(70);
        light->rotation(0.4);
        light->blendMode("add");
        Screen& screen = Screen::current();
        // Later children lie over earlier ones, so the panel goes first and catches what misses
        // the others.
        for (const Ref<DisplayObject>& node : std::initializer_list<Ref<DisplayObject>>{ panel, title, list, light })
            screen.classic->addChild(node);
    }
    // The body of a destructor runs before the members go, so the device and the objects still
    // exist during the reset.
    ~Scene() override { Statics::reset(Lifetime::Run); }

    void measure()
    {
        const Ref<Stage> stage = Screen::current().classic;
        EXPECT_EQ(panel->getBounds(nullptr), (Rectangle{ 10, 10, 280, 180 }));
        EXPECT_EQ(list->getBounds(nullptr), (Rectangle{ 30, 45, 150, 148 })) << "with what the mask hides";
        EXPECT_NEAR(title->textWidth(), 7 * 22, 0.5) << "seven characters as wide as high";
        const auto hit = [&](double x, double y) { return stage->hitTest({ x, y }); };
        const auto row = [&](int index) { return static_cast<Sprite&>(*list->getChildAt(index)).getChildAt(0).get(); };
        // On the list, 70 becomes 70 - 45 = 25, inside row 0 (0 to 28), and 140 becomes 95, inside
        // row 3 (90 to 118). 155 becomes 110, still row 3 but past the mask's end at 105.
        EXPECT_EQ(hit(40, 70), row(0));
        EXPECT_EQ(hit(40, 140), row(3));
        EXPECT_EQ(hit(40, 155), panel.get()) << "the rows below are hidden by the mask";
        EXPECT_EQ(hit(215, 85), light.get());
        // Turned back by 0.4, the offset (1, 48) becomes about (19.6, 43.8), below the height of
        // 40. The offset (15, 15) above becomes about (19.7, 8), which is inside.
        EXPECT_EQ(hit(201, 118), panel.get()) << "beside the turned one, though within its bounds";
        EXPECT_EQ(hit(5, 5), nullptr);
    }

    // Declared first, so it is made before the display objects and destroyed after them.
    HandDevice device;
    const Ref<Image> panel = make<Image>(framed());
    const Ref<TextField> title = words("勇者之塔第三层", 240, 22, 0xFFF0C0);
    const Ref<Sprite> list = make<Sprite>();
    const Ref<Quad> light = make<Quad>(50, 40, 0x804020);
};

class DrawnScene : public Scene {
protected:
    DrawnScene() : Scene(true) { }
};

} // namespace

TEST_F(DrawnScene, LooksTheSameAfterALostContext)
{
    // Both passes compare with the same picture, so whatever went with the context has to be
    // restored by the second draw.
    for (const bool isLost : { false, true }) {
        if (isLost)
            device.loseContext();
        Screen::current().draw();
        expectPicture(Renderer::current().picture(), "scene");
    }
    measure();
}

TEST_F(Scene, IsMeasuredInAProcessWithoutAWindow)
{
    GTEST_FLAG_SET(death_test_style, "threadsafe"); // A new process: this one may have opened a window long ago.
    // The block runs in the child process, whose failed expectations the parent can't see. They
    // are therefore folded into the exit code: 0 only if nothing failed and SDL's video was not
    // started.
    EXPECT_EXIT(
        {
            measure();
            std::_Exit(HasFailure() || SDL_WasInit(SDL_INIT_VIDEO));
        },
        testing::ExitedWithCode(0), "");
}
