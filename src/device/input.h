// What the player does, in device pixels.

#pragma once

#include <string>

struct Touch {
    enum class Phase { Began, Moved, Ended, Hover };

    int finger = 0; // 0 is the mouse or the first finger.
    Phase phase = Phase::Began;
    double x = 0;
    double y = 0;
};

struct Wheel {
    double x = 0;
    double y = 0;
    double delta = 0; // Positive for scrolling up.
};

struct KeyPress {
    int code = 0; // 37 to 40 are the arrows, 13 enters, letters are their capitals; 16777238 is a phone's back key.
    bool isDown = true;
    bool isRepeat = false;
    bool hasShift = false; // These are held with it.
    bool hasControl = false;
};

struct TypedText {
    std::string text;           // UTF-8
    bool isComposition = false; // Not yet decided in the input method; replaces the composition before it.
};
