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
    // 37 to 40 are the arrows, 36 and 35 home and end, 13 enters, 8 and 46 erase backwards and forwards, letters are
    // their capitals; 16777238 is a phone's back key.
    int code = 0;
    bool isDown = true;
    bool hasShift = false; // Shift and Control, if they are held with the key.
    bool hasControl = false;
};

struct TypedText {
    std::string text; // UTF-8
    bool isComposition = false; // True: not yet decided in the input method; replaces the composition before.
};
