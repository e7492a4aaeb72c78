#include "display/bitmap.h"

#include "display/gradient.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>

#include <jpeglib.h>
#include <webp/encode.h>

namespace {

Ref<Bitmap> colors() // Every pixel is another one.
{
    const auto bitmap = make<Bitmap>(40, 30);
    for (int y = 0; y < 30; ++y)
        for (int x = 0; x < 40; ++x)
            bitmap->pixel(x, y, unsigned(255 - y * 8) << 24 | unsigned(x * 6) << 16 | unsigned(y * 8) << 8 | 0x20);
    return bitmap;
}

std::string toWebP(const Bitmap& bitmap)
{
    unsigned char* bytes = nullptr;
    const std::size_t size
        = WebPEncodeLosslessRGBA(bitmap.pixels.data(), bitmap.width(), bitmap.height(), bitmap.width() * 4, &bytes);
    const std::string result(reinterpret_cast<char*>(bytes), size);
    WebPFree(bytes);
    return result;
}

std::string toJpeg(const Bitmap& bitmap)
{
    jpeg_compress_struct writer;
    jpeg_error_mgr errors;
    writer.err = jpeg_std_error(&errors);
    jpeg_create_compress(&writer);
    unsigned char* bytes = nullptr;
    unsigned long size = 0;
    jpeg_mem_dest(&writer, &bytes, &size);
    writer.image_width = bitmap.width();
    writer.image_height = bitmap.height();
    writer.input_components = 4;
    writer.in_color_space = JCS_EXT_RGBX;
    jpeg_set_defaults(&writer);
    jpeg_set_quality(&writer, 100, TRUE);
    jpeg_start_compress(&writer, TRUE);
    while (writer.next_scanline < writer.image_height) {
        JSAMPROW row = const_cast<unsigned char*>(bitmap.pixels.data()) + writer.next_scanline * writer.image_width * 4;
        jpeg_write_scanlines(&writer, &row, 1);
    }
    jpeg_finish_compress(&writer);
    jpeg_destroy_compress(&writer);
    const std::string result(reinterpret_cast<char*>(bytes), size);
    std::free(bytes);
    return result;
}

} // namespace

TEST(Bitmap, ReadsPictures)
{
    const Ref<Bitmap> bitmap = colors();
    for (const std::string& bytes : { bitmap->toPng(), toWebP(*bitmap) }) {
        EXPECT_TRUE(Bitmap::isPicture(bytes));
        EXPECT_EQ(Bitmap::sizeOf(bytes), (Rectangle{ 0, 0, 40, 30 }));
        EXPECT_EQ(Bitmap::decode(bytes)->pixels, bitmap->pixels);
    }
    const Ref<Bitmap> jpeg = Bitmap::decode(toJpeg(*make<Bitmap>(20, 10, 0xFF4080C0)));
    EXPECT_EQ(jpeg->width(), 20);
    EXPECT_NEAR(jpeg->pixel(19, 9) >> 8 & 0xFF, 0x80, 2);
    EXPECT_EQ(jpeg->pixel(0, 0) >> 24, 0xFF);
}

TEST(Bitmap, RefusesDamagedPictures)
{
    const Ref<Bitmap> bitmap = colors();
    for (const std::string& bytes : { bitmap->toPng(), toWebP(*bitmap), toJpeg(*bitmap) }) {
        for (std::size_t size = 0; size < bytes.size() * 9 / 10; size += 13)
            EXPECT_THROW(Bitmap::decode(std::string_view(bytes).substr(0, size)), Error) << size;
        for (std::size_t place = 8; place < bytes.size(); place += 3) { // Whatever comes out, nothing may go wild.
            std::string damaged = bytes;
            damaged[place] = static_cast<char>(damaged[place] ^ 0xA5);
            try {
                Bitmap::decode(damaged);
            } catch (const Error&) {
            }
        }
    }
    std::string huge = bitmap->toPng();
    huge[17] = 1; // 65576 pixels wide. The checksum no longer fits either.
    EXPECT_THROW(Bitmap::decode(huge), Error);
    for (const char* other : { "GIF89a", "RIFF" })
        EXPECT_THROW(Bitmap::decode(other), Error) << other;
    EXPECT_THROW(make<Bitmap>(Bitmap::largest + 1, 1), Error);
}

TEST(Bitmap, CutsScalesAndDraws)
{
    const auto bitmap = make<Bitmap>(10, 10);
    EXPECT_TRUE(bitmap->visibleBounds().isEmpty());
    bitmap->pixel(3, 4, 0xFFFF0000);
    bitmap->pixel(6, 5, 0x80FF0000);
    EXPECT_EQ(bitmap->visibleBounds(), (Rectangle{ 3, 4, 4, 2 }));
    const Ref<Bitmap> part = bitmap->part(6, 5, 10, 2);
    EXPECT_EQ(part->pixel(0, 0), 0x80FF0000);
    EXPECT_EQ(part->width(), 10);
    EXPECT_EQ(bitmap->part(-3, -4, 10, 10)->pixel(6, 8), 0xFFFF0000);

    const auto pair = make<Bitmap>(2, 1);
    pair->pixel(0, 0, 0xFFFF0000);
    EXPECT_EQ(pair->scaled(1, 1)->pixel(0, 0), 0x80FF0000); // The pixel is half as opaque, and as red as before.
    EXPECT_EQ(pair->scaled(4, 2, false)->pixel(1, 1), 0xFFFF0000);
    EXPECT_EQ(pair->scaled(4, 2, false)->pixel(2, 1), 0u);

    const auto blue = make<Bitmap>(1, 1, 0xFF0000FF);
    blue->draw(*make<Bitmap>(3, 3, 0x80FF0000), -1, -1);
    EXPECT_EQ(blue->pixel(0, 0), 0xFF80007F);
}

TEST(Gradient, RunsBetweenItsStops)
{
    const Gradient gradient{ { { 0.25, 0xFFFF0000 }, { 0.75, 0x000000FF } } };
    EXPECT_EQ(gradient.at(0), 0xFFFF0000);
    EXPECT_EQ(gradient.at(0.5), 0x80800080);
    EXPECT_EQ(gradient.at(0.75), 0x000000FFu);
    EXPECT_EQ(gradient.at(2), 0x000000FFu);
}
