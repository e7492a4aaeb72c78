#include "display/texture.h"

#include "device/hand/hand_device.h"

#include <gtest/gtest.h>

namespace {

void expectRegion(const Ref<Texture>& texture, const Rectangle& expected)
{
    const Rectangle region = texture->region();
    EXPECT_NEAR(region.x, expected.x, 1e-9);
    EXPECT_NEAR(region.y, expected.y, 1e-9);
    EXPECT_NEAR(region.width, expected.width, 1e-9);
    EXPECT_NEAR(region.height, expected.height, 1e-9);
}

} // namespace

TEST(Texture, MeasuresInPoints)
{
    const Ref<Texture> atlas = Texture::of(TextureRoot::empty(200, 100), 2);
    EXPECT_EQ(atlas->width(), 100);
    EXPECT_EQ(atlas->height(), 50);

    const Ref<Texture> part = atlas->part({ 50, 20, 32, 16 }, nullptr, false, 0.5);
    expectRegion(part, { 100, 40, 64, 32 });
    EXPECT_EQ(part->width(), 64);
    EXPECT_EQ(part->height(), 32);
    EXPECT_EQ(part->scale(), 1);

    const Rectangle frame{ -3, -5, 70, 40 };
    const Ref<Texture> trimmed = atlas->part({ 0, 0, 32, 16 }, &frame);
    EXPECT_EQ(trimmed->width(), 70);
    EXPECT_EQ(trimmed->content(), (Rectangle{ 3, 5, 32, 16 }));
    const Ref<Texture> corner = trimmed->part({ 0, 0, 10, 10 }); // A part of what is shown: the trimmed edge counts.
    EXPECT_EQ(corner->content(), (Rectangle{ 3, 5, 7, 5 }));
    expectRegion(corner, { 0, 0, 14, 10 });
    EXPECT_EQ(corner->width(), 10);
}

TEST(Texture, TurnsRotatedRegionsBack)
{
    const Ref<Texture> atlas = Texture::of(TextureRoot::empty(100, 100));
    const Ref<Texture> turned = atlas->part({ 10, 20, 30, 60 }, nullptr, true);
    EXPECT_EQ(turned->width(), 60);
    EXPECT_EQ(turned->height(), 30);
    EXPECT_EQ(turned->places() * Point(), (Point{ 0.4, 0.2 })); // The upper left corner lies at the upper right.
    const Ref<Texture> left = turned->part({ 0, 0, 20, 30 });
    expectRegion(left, { 10, 20, 30, 20 });
    EXPECT_EQ(left->part({ 0, 0, 20, 10 }, nullptr, true)->width(), 10);
}

TEST(Texture, RefusesWildSizes)
{
    EXPECT_THROW(TextureRoot::empty(1 << 20, 1 << 20), Error);
    EXPECT_THROW(TextureRoot::ofPicture("no picture"), Error);
    const unsigned char alphas[4] = {};
    EXPECT_THROW(TextureRoot::glyphs(10, 10)->write(9, 0, 2, 2, alphas), Error);
    EXPECT_EQ(Texture::fromColor(30, 20)->width(), 30);
}

TEST(Texture, UnpacksPicturesInTheBackground)
{
    HandDevice device;
    std::vector<std::string> events;
    const auto load = [&](const std::string& bytes) {
        Texture::fromPictureLater(bytes, [&](const Ref<Texture>& texture, const std::string& error) {
            events.push_back(texture ? std::to_string(int(texture->width())) : error.substr(0, 13));
        });
    };
    const std::string png = make<Bitmap>(30, 20, 0xFF123456)->toPng();
    load(png);
    load(png.substr(0, png.size() - 20));
    EXPECT_TRUE(events.empty());
    device.step();
    load("no picture");
    EXPECT_EQ(events, (std::vector<std::string>{ "30", "A damaged PNG", "This is no PN" }));
}
