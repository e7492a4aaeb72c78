#include "object/class.h"
#include "object/numbers.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

TEST(Numbers, AreWrittenInTheShortestForm)
{
    const std::pair<double, const char*> cases[] = { { 5, "5" }, { 5.1, "5.1" }, { -0.0, "0" },
        { 0.1 + 0.2, "0.30000000000000004" }, { 0.29 * 100, "28.999999999999996" }, { 1e20, "100000000000000000000" },
        { 1e21, "1e+21" }, { 1.25e21, "1.25e+21" }, { 0.000001, "0.000001" }, { 1.5e-7, "1.5e-7" }, { -12.5, "-12.5" },
        { 1700000000000, "1700000000000" }, { NAN, "NaN" }, { -INFINITY, "-Infinity" },
        { 123456789012345680000.0, "123456789012345680000" } };
    for (const auto& [number, text] : cases)
        EXPECT_EQ(numberToString(number), text);
    EXPECT_EQ(numberToString(255, 16), "ff");
}

TEST(Numbers, AreReadFromTexts)
{
    const std::tuple<const char*, double, double> cases[] = { // text, as a whole, as far as it is a number
        { "", 0, NAN }, { " 12.5\n", 12.5, 12.5 }, { "12px", NAN, 12 }, { "0x1F", 31, 0 }, { "abc", NAN, NAN },
        { "inf", NAN, NAN }, { "-3", -3, -3 }, { "+4", 4, 4 }, { ".5", 0.5, 0.5 }, { "1e3", 1000, 1000 },
        { "1e999", INFINITY, INFINITY }, { "-", NAN, NAN }, { "0x", NAN, 0 }, { "1 2", NAN, 1 }
    };
    for (const auto& [text, whole, leading] : cases) {
        EXPECT_TRUE(stringToNumber(text) == whole || (std::isnan(whole) && std::isnan(stringToNumber(text)))) << text;
        EXPECT_TRUE(leadingNumber(text) == leading || (std::isnan(leading) && std::isnan(leadingNumber(text)))) << text;
    }
    EXPECT_EQ(leadingInteger("ff", 16), 255);
    EXPECT_EQ(leadingInteger("0x10"), 16);
    EXPECT_EQ(leadingInteger("-12.9"), -12);
}

TEST(Numbers, AreCutToIntegers)
{
    const std::pair<double, std::int32_t> cases[] = { { 12.9, 12 }, { -12.9, -12 }, { NAN, 0 }, { INFINITY, 0 },
        { 2147483648.0, -2147483648 }, { 4294967297.5, 1 }, { -2147483649.0, 2147483647 }, { 1e300, 0 } };
    for (const auto& [number, integer] : cases)
        EXPECT_EQ(toInt32(number), integer) << number;
}

TEST(Text, CountsUnits)
{
    const Text text = "a金𝄞b"; // 1, 1, 2 and 1 units
    EXPECT_EQ(text.length(), 5);
    EXPECT_EQ(text.unitAt(1), 0x91D1);
    EXPECT_EQ(text.unitAt(2), 0xD834);
    EXPECT_EQ(text.unitAt(3), 0xDD1E);
    EXPECT_EQ(text.unitAt(5), -1);
    EXPECT_EQ(text.charAt(4), "b");
    EXPECT_EQ(text.substring(1, 4), "金𝄞");
    EXPECT_EQ(text.substring(4, 1), "金𝄞");
    EXPECT_EQ(text.slice(-1), "b");
    EXPECT_EQ(text.indexOf("b"), 4);
    EXPECT_EQ(text.indexOf("b", 5), -1);
    EXPECT_EQ(text.lastIndexOf("a"), 0);
    EXPECT_EQ(text.substring(0, 3) + text.substring(3), text) << "halves of a pair join again";
    EXPECT_EQ(text.substring(3, 4).length(), 1);
    EXPECT_EQ(Text::fromUnits(text.units()), text);
}

TEST(Text, KeepsNullAndEmptyApart)
{
    EXPECT_NE(Text(), Text(""));
    EXPECT_FALSE(Text());
    EXPECT_TRUE(Text(""));
    EXPECT_EQ(Text() + "a", "a");
    EXPECT_EQ(Value(Text()).kind(), Value::Kind::Null);
}

TEST(Text, IsOrderedByUnits)
{
    EXPECT_LT(compareTexts("10", "9"), 0);
    EXPECT_LT(compareTexts("a", "ab"), 0);
    EXPECT_EQ(compareTexts("金", "金"), 0);
    EXPECT_LT(compareTexts("𝄞", "\uFF01"), 0) << "a pair of units begins with D834";
    EXPECT_GT(compareTexts("𝄞", "金"), 0);
}

TEST(Text, ReplacesWhatIsNotUtf8)
{
    EXPECT_EQ(Text::fromOutside("a\xFF\xE9\x87"), "a\uFFFD\uFFFD\uFFFD");
    EXPECT_EQ(Text::fromOutside("金\xC0\x80"), "金\uFFFD\uFFFD");
    EXPECT_EQ(Text::fromOutside("\xFA\x80\x80\x80"), "\uFFFD\uFFFD\uFFFD\uFFFD");
}

TEST(Text, OffersItsMembersToScripts)
{
    const Value text = "金,b,c";
    EXPECT_EQ(text["length"], 5);
    EXPECT_EQ(text.call("split", { "," }).toText(), "金,b,c");
    EXPECT_EQ(text.call("split", { "" })["length"], 5);
    EXPECT_EQ(text.call("substr", { -3, 2 }), "b,");
    EXPECT_EQ(text.call("charCodeAt", { 0 }), 0x91D1);
    EXPECT_EQ(text.call("replace", { ",", ";" }), "金;b,c");
    EXPECT_EQ(Value(12.345).call("toFixed", { 2 }), "12.35");
    EXPECT_EQ(Value(NAN).call("toFixed", { 2 }), "NaN");
    EXPECT_EQ(Value(255).call("toString", { 16 }), "ff");
    EXPECT_THROW(text.call("nothing", {}), Error);
    EXPECT_THROW(Value().call("length", {}), Error);
}
