#include "wire/frames.h"

#include "wire/numbers.h"
#include "wire/sequence.h"

#include <gtest/gtest.h>

#include <set>

using namespace std::string_literals;

TEST(Frames, CarryTheirLengthInFront)
{
    EXPECT_EQ(frameToServer(0, 1, ""), "\0\0\0\6\0\0\0\0\0\1"s);
    EXPECT_EQ(frameToServer(-2, 500, "ab"), "\0\0\0\x8\xFF\xFF\xFF\xFE\x1\xF4"s + "ab");
    EXPECT_EQ(frameToClient(106, "ab"), "\0\0\0\4\0\x6A"s + "ab");
}

TEST(Frames, ComeOutWholeHoweverTheStreamIsCut)
{
    const std::string stream = frameToClient(1, "") + frameToClient(2, std::string(300, 'x')) + frameToClient(3, "abc");
    for (const std::size_t piece : { 1, 2, 3, 4, 5, 7, 100, 1000 }) {
        FrameReader reader(2);
        std::string seen;
        for (std::size_t at = 0; at < stream.size(); at += piece) {
            reader.add(std::string_view(stream).substr(at, piece));
            while (const auto frame = reader.next())
                seen += std::to_string(frame->at(1)) + ":" + std::to_string(frame->size()) + " ";
        }
        EXPECT_EQ(seen, "1:2 2:302 3:5 ") << "in pieces of " << piece;
    }
}

TEST(Frames, OfImpossibleLengthThrow)
{
    for (const std::string& length : { "\0\0\0\1"s, "\0\0\0\0"s, "\xFF\xFF\xFF\xFF"s, "\x7F\xFF\xFF\xFF"s }) {
        FrameReader reader(2);
        reader.add(length);
        EXPECT_THROW(reader.next(), DamagedData);
    }
}

TEST(SequenceNumbers, NeitherStopNorRepeat)
{
    EXPECT_EQ(nextSequenceNumber(0), 0);
    std::set<std::int32_t> seen;
    for (std::int32_t number = 1; seen.size() < 10000; number = nextSequenceNumber(number))
        ASSERT_TRUE(number != 0 && seen.insert(number).second);
}
