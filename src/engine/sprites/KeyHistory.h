// The keys that a player has pressed lately, and the names by which skills may ask for them:
//
//     前           forward; back is 后, up and down are 上 and 下
//     前;a         a while forward is held
//     下;前;a      the same, and forward came right after down
//     a蓄          a has been held for a while; 前;a蓄 if forward came right before it
//     a双击        a was tapped twice
//     a抬起        a was let go
//
// Forward and back keep the name that they had when they were pressed: the press itself may turn the fighter round.
// Then a key that is still held goes by its new name, too.

#pragma once

#include "object/text.h"

#include <vector>

class KeyHistory {
public:
    using Names = std::vector<Text>; // The longest first.

    // Keys: "up", "down", "left", "right", the buttons "a" to "z", and swipes. Times are milliseconds.
    static Text nameOf(const Text& key, int facing);

    Names press(const Text& key, int facing, double now);
    Names charge(const Text& name); // The key of that name is still held.

    struct Release {
        Text name; // Null for a key that was not pressed.
        Text twice; // Null without a double tap.
        Names names; // What its press, or its charge, may have begun.
    };
    Release release(const Text& key, double now);

    std::size_t size() const { return m_entries.size(); }

private:
    struct Entry {
        Text key, name;
        double pressed;
        bool isHeld = true;
        bool isCharged = false;
    };
    Names pressed(const Entry&, int facing) const;
    Names charged(const Entry&) const;
    const Entry* before(const Entry&) const; // Null for the first.

    std::vector<Entry> m_entries; // The oldest first.
};
