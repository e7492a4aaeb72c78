#include "drive/drive.h"

#include <gtest/gtest.h>

#include <sstream>

static std::string reason(const std::function<void()>& action)
{
    try {
        action();
    } catch (const std::exception& error) {
        return error.what();
    }
    return "it worked";
}

TEST(Drive, SaysWhyALineFails)
{
    const std::pair<const char*, const char*> cases[] = {
        { "dance", "there is no command dance" },
        { "step -3", "-3 is no count" },
        { "step 5 6", "nobody reads \"6\"" },
        { "wait", "it lacks event, node, gone or true" },
        { "wait event Title 0.1", "it did not come within 0.1 seconds" },
        { "wait node nobody soon", "soon is no number" },
        { "wait true", "it lacks an expression" },
        { "tap nobody", "there is no nobody on the display" },
        { "tap 5", "it lacks a second number" },
        { "drag 1,1", "it lacks a place" },
        { "press 1 2 thumb", "thumb is no number" },
        { "key 13 sideways", "a key goes down or up, not sideways" },
        { "type 10,10 text", "10,10 takes no text" },
        { "play nowhere.txt", "nowhere.txt can't be read" },
        { "device size 0x5", "0x5 is no size such as 1136x640" },
        { "device gone", "nothing of that name happens to a device" },
        { "server dance", "the server can't be told \"dance\"" },
        { "tree nobody", "there is no nobody on the display" },
        { "shot /no/folder/picture.png", "it can't be written" },
        { "wait event \"open", "a quotation does not end" },
        { "eval nobody.x", "nothing is called nobody" },
        { "# dance", "it worked" },
        { "step", "it worked" },
    };
    std::ostringstream output;
    Drive drive({}, output);
    for (const auto& [line, expected] : cases)
        EXPECT_EQ(reason([&] { drive.line(line); }), expected) << line;
    EXPECT_EQ(output.str(), "");
    std::istringstream lines("step\n\ndance");
    EXPECT_EQ(reason([&] { drive.run(lines); }), "line 3, dance: there is no command dance");
}

TEST(Drive, SaysWhyAnOptionFails)
{
    const std::tuple<const char*, const char*, const char*> cases[] = {
        { "--seed", "some", "some is no number" },
        { "--size", "100x50x", "100x50x is no size such as 1136x640" },
        { "--date", "2025-01", "2025-01 is no date such as \"2025-01-01 12:00\"" },
        { "--speed", "5", "there is no option --speed" },
    };
    for (const auto& [name, value, expected] : cases) {
        std::vector<std::string> words{ name, value };
        EXPECT_EQ(reason([&] { Drive::Options::take(words); }), expected);
    }
    std::vector<std::string> words{ "--date", "2025-03-04 05:06", "--seed", "7", "play.txt" };
    const Drive::Options options = Drive::Options::take(words);
    EXPECT_EQ(options.device.seed, 7);
    EXPECT_EQ(words, std::vector<std::string>{ "play.txt" });
}
