#include "display/quad.h"
#include "shell/Tool_BitmapData.h"
#include "shell/Tool_Function.h"
#include "shell/Tool_RectangleUtils.h"

#include <gtest/gtest.h>

TEST(Pictures, TravelAsBytes)
{
    const Ref<Bitmap> first = make<Bitmap>(2, 1), second = make<Bitmap>(1, 3, 0xFF010203);
    first->pixel(0, 0, 0x11223344);
    first->pixel(1, 0, 0x00FFFFFF);
    const Ref<Bytes> bytes = Tool_BitmapData::on变为ByteArray(first);
    EXPECT_EQ(bytes->data, std::string("\0\0\0\2\0\0\0\1\x11\x22\x33\x44\0\xFF\xFF\xFF", 16));

    bytes->data += Tool_BitmapData::on变为ByteArray(second)->data;
    EXPECT_EQ(Tool_BitmapData::on生成BD_FromBytes(bytes)->pixels, first->pixels);
    EXPECT_EQ(Tool_BitmapData::on生成BD_FromBytes(bytes)->height(), 3);
    EXPECT_FALSE(Tool_BitmapData::on生成BD_FromBytes(bytes));

    const Text text = Tool_Function::on生成StrByBitmapData(first);
    EXPECT_EQ(text, "AAAAAgAAAAERIjNEAP///w==");
    EXPECT_EQ(Tool_Function::on生成BitmapData_From_Str(text)->pixels, first->pixels);
    EXPECT_FALSE(Tool_Function::on生成BitmapData_From_Str("no picture!"));

    const std::string_view damaged[] = { "", { "\0\0\0\1", 4 }, { "\0\0\0\0\0\0\0\1abcd", 12 },
        { "\x80\0\0\0\0\0\0\1abcd", 12 }, { "\0\0\0\1\0\0\0\1abc", 11 }, { "\0\1\0\0\0\1\0\0abcd", 12 } };
    for (const std::string_view bytes : damaged)
        EXPECT_FALSE(Tool_BitmapData::on生成BD_FromBytes(make<Bytes>(std::string(bytes)))) << bytes.size();
}

TEST(Pictures, AreCutAndScaled)
{
    const Ref<Bitmap> picture = make<Bitmap>(10, 10);
    picture->pixel(3, 4, 0x01ABCDEF);
    for (const Value& source : { Value(picture), Value(make<Image>(Texture::fromBitmap(picture))) }) {
        const Ref<Bitmap> cut = Tool_BitmapData::on裁剪边缘透明(source);
        ASSERT_TRUE(cut);
        EXPECT_EQ(cut->width(), 2);
        EXPECT_EQ(cut->height(), 2);
        EXPECT_EQ(cut->pixel(0, 0), 0x01ABCDEF);
        EXPECT_EQ(cut->pixel(1, 1), 0);
    }
    EXPECT_EQ(Tool_BitmapData::on裁剪边缘透明(make<Bitmap>(4, 4))->width(), 1);
    EXPECT_FALSE(Tool_BitmapData::on裁剪边缘透明("picture"));

    const Ref<Bitmap> scaled = Tool_BitmapData::on生成NewBD_FromBDScale(make<Bitmap>(3000, 1000), 2040.0 / 3000);
    EXPECT_EQ(scaled->width(), 2040);
    EXPECT_EQ(scaled->height(), 680);
}

TEST(Rectangles, TouchAndAreCentred)
{
    EXPECT_TRUE(Tool_RectangleUtils::isHit({ 0, 0, 10, 10 }, { 10, 10, 5, 5 }));
    EXPECT_FALSE(Tool_RectangleUtils::isHit({ 0, 0, 10, 10 }, { 10.5, 0, 5, 5 }));
    EXPECT_FALSE(Tool_RectangleUtils::isHit({ 0, 20, 10, 10 }, { 0, 0, 5, 5 }));

    const Value box = Rectangle{ 0, 0, 20, 10 };
    Tool_RectangleUtils::on居中对齐(box, { 100, 100, 50, 50 });
    EXPECT_EQ(Rectangle::fromValue(box), (Rectangle{ 115, 120, 20, 10 }));
    const Ref<Quad> quad = make<Quad>(20, 10);
    Tool_RectangleUtils::on居中对齐(quad, { 100, 100, 50, 50 });
    EXPECT_EQ(quad->y(), 120);
}
