/*
 * Replays timed key events against KeyHistory and compares the names under which a skill could ask
 * for them. namesOf() reads a line of events, passes each to press, charge or release, and joins
 * the answers into one text. The direction he faces is kept by the test and handed over with each
 * press, so the history can tell forward from back.
 */
#include "engine/sprites/KeyHistory.h"

#include <gtest/gtest.h>

#include <sstream>

// "0+right 100*前 300-right": presses, charges and releases with their times. Gives the names that each one may have,
// the longest first.
static std::string namesOf(const char* events)
{
    KeyHistory keys;
    std::string all;
    const auto add = [&](const KeyHistory::Names& names) {
        for (const Text& name : names)
            all += name.string() + " ";
    };
    std::istringstream words(events);
    double time = 0;
    char kind = 0;
    int facing = 1;
    for (std::string key; words >> time >> kind >> key;) {
        if (kind == '+')
            add(keys.press(key, facing, time));
        else if (kind == '*')
            add(keys.charge(key));
        else if (kind == '-') {
            const KeyHistory::Release release = keys.release(key, time);
            // The double click is a single name apart from the list, and it is written before the
            // plain names.
            if (release.twice)
                add({ release.twice });
            add(release.names);
        } else {
            // Any other sign turns him round. The word after it is read but not used.
            facing = -facing;
        }
        // The mark closes each event, even one without names, so the expected text shows which
        // event gave what.
        all += "| ";
    }
    return all;
}

TEST(KeyHistory, KnowsByWhichNamesSkillsAskForKeys)
{
    // A direction still held at 900 joins a, but one released at 100 does not. Two directions 200
    // apart make a sequence, and 300 apart they do not. A release keeps the name given at the
    // press, even after a turn. The double click counts for the release at 250 and is then used
    // up, so the one at 260 gives plain a.
    for (const auto& [events, names] : std::initializer_list<std::pair<const char*, const char*>>{
             { "0+right 900+a", "前 | 前;a a | " },
             { "0+right 100-right 900+a", "前 | 前 | a | " },
             { "0+down 200+right 400+a", "下 | 下;前 前 | 下;前;a 前;a a | " },
             { "0+down 300+right 400+a", "下 | 下;前 前 | 前;a a | " },
             { "0+right 100+a 200*前 300*a", "前 | 前;a a | 前蓄 | a蓄 | " },
             { "0+right 50-right 100+a 300*a 400-a", "前 | 前 | a | 前;a蓄 a蓄 | 前;a蓄 a蓄 a | " },
             { "0+a 50-a 200+a 250-a 260-a", "a | a | a | a双击 a | a | " },
             { "0+a 50-a 260+a 301-a", "a | a | a | a | " },
             // He turns round while the key is down.
             { "0+left 10!turn 50-left 99+left", "后 | | 后 | 前 | " },
             { "0+left 10!turn 900+a", "后 | | 后;a 前;a a | " },
             { "0-a", "| " },
         })
        EXPECT_EQ(namesOf(events), names) << events;
}

TEST(KeyHistory, ForgetsHalfOfItWhenItIsFull)
{
    KeyHistory keys;
    for (int press = 0; press < 11; ++press)
        keys.press("b", 1, press);
    // Eleven presses leave 6 entries, so five went at once and not one for each new press.
    EXPECT_EQ(keys.size(), 6u);
}
