#include "wire/tagged_values.h"

#include "object/bytes.h"
#include "object/date.h"
#include "object/json.h"
#include "wire/numbers.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace std::string_literals;

static std::string write(const Value& value)
{
    std::string bytes;
    appendTagged(bytes, value);
    return bytes;
}

static std::string hex(std::string_view bytes)
{
    std::string text;
    char digits[4];
    for (const unsigned char byte : bytes)
        text.append(digits, std::snprintf(digits, sizeof digits, text.empty() ? "%02X" : " %02X", byte));
    return text;
}

TEST(TaggedValues, AreWrittenByWhatTheyAre)
{
    const Ref<Bytes> raw = make<Bytes>("\xFF");
    const std::pair<Value, const char*> cases[] = {
        { 126, "01 7E" },
        { -126, "01 82" },
        { 127, "02 00 7F" },
        { -127, "02 FF 81" },
        { 32766, "02 7F FE" },
        { 32767, "03 00 00 7F FF" },
        { 2147483646, "03 7F FF FF FE" },
        { 2147483647, "05 41 DF FF FF FF C0 00 00" },
        { -2147483648.0, "05 C1 E0 00 00 00 00 00 00" },
        { 1.5, "05 3F F8 00 00 00 00 00 00" },
        { 3.0, "01 03" },
        { INFINITY, "05 7F F0 00 00 00 00 00 00" },
        { "a\n", "04 00 02 61 0A" },
        { true, "07 01" },
        { false, "07 00" },
        { nullptr, "08" },
        { undefined, "08" },
        { make<Date>(), "08" },
        { list(), "06 01 00" },
        { list({ 1, "a" }), "06 01 02 01 01 04 00 01 61" },
        { raw, "0A 01 01 FF" },
        { record(), "09 01 00" },
        { record({ { "结果", true } }), "09 01 01 04 00 06 E7 BB 93 E6 9E 9C 07 01" },
        { record({ { 1, 2 } }), "09 01 01 04 00 01 31 01 02" },
        { dictionary({ { 1, 2 } }), "09 01 01 01 01 01 02" },
    };
    for (const auto& [value, expected] : cases)
        EXPECT_EQ(hex(write(value)), expected) << value.toText().view();
}

TEST(TaggedValues, RefuseWhatCannotBeReadBack)
{
    const Ref<List> endless = list();
    endless->add(endless);
    const Ref<List> tooMany = list();
    tooMany->length(32767);
    for (const Value& value : std::initializer_list<Value>{ endless, tooMany, std::string(65536, 'a'),
             dictionary({ { list(), 1 } }), list({ dictionary({ { true, 1 } }) }) })
        EXPECT_THROW(write(value), Error) << value.toText().view().substr(0, 20);
    endless->length(0);
}

TEST(TaggedValues, ReadBackAsTheyWere)
{
    const char* json
        = R"({"武器":[{"名字":"剑","价格":-70000,"重":2.5},{"名字":""}],"1":{"a":null,"b":[true,false,[]]}})";
    const std::string bytes = write(parseJson(json));
    TaggedReader reader(bytes);
    EXPECT_EQ(writeJson(reader.next()), json);
    EXPECT_TRUE(reader.isAtEnd());
    EXPECT_EQ(reader.next(), nullptr);
}

TEST(TaggedValues, OfOtherPeersAreReadAsFarAsTheyMakeSense)
{
    const std::pair<std::string, const char*> cases[] = {
        { "\x0A\x01\x00\x01\x05"s, R"(["[object Bytes]",5])" }, // An empty byte string takes nothing of what follows.
        { "\x04\x00\x04"s + "a\\nb", R"(["a\nb"])" },
        { "\x04\x00\x02\xFF"s + "a", "[\"\uFFFDa\"]" },
        { "\x0B\x01\x07"s, "[null,7]" },
        { "\x06\x01\x03\x01\x05"s, "[[5,null,null]]" },
        { "\x07\x02"s, "[true]" },
        { "\x09\x01\x02\x01\x01\x01\x02\x01\x01\x01\x03"s, R"([{"1":3}])" }, // The later of two equal keys counts.
        { "\x09\x02\x7F\xFF\x01\x01\x01\x02"s, R"([{"1":2,"null":null}])" },
    };
    for (const auto& [bytes, expected] : cases) {
        std::vector<int> unknown;
        TaggedReader reader(bytes, [&](int tag) { unknown.push_back(tag); });
        const Ref<List> values = list();
        while (!reader.isAtEnd())
            values->add(reader.next());
        EXPECT_EQ(writeJson(values), expected) << hex(bytes);
        EXPECT_EQ(unknown, bytes[0] == 11 ? std::vector{ 11 } : std::vector<int>()) << hex(bytes);
    }
}

TEST(TaggedValues, ThatAreDamagedThrow)
{
    std::string nested;
    for (int depth = 0; depth < 1000; ++depth)
        nested += "\x06\x01\x01"s;
    const std::string cases[] = {
        "\x03\x00\x00"s, // A number without its last bytes
        "\x04\x00\x05"s + "abc", // and a text.
        "\x0A\x01\x05"s + "abc",
        "\x0A\x01\xFF"s, // Lengths below zero
        "\x06\x01\xFF"s,
        "\x06\x03\x00\x01\x00\x00"s, // A count in four bytes
        "\x06"s, // and none.
        nested,
        std::string(1000, '\x0A'),
        std::string(1000, '\x7F'),
    };
    for (const std::string& bytes : cases) {
        TaggedReader reader(bytes);
        EXPECT_THROW(while (!reader.isAtEnd()) reader.next(), DamagedData) << hex(bytes.substr(0, 20));
    }
}
