// Sounds and music, made from notes.
//
//     sound NAME SECONDS [loop]      a loop's end runs on into its start
//         tone AT LENGTH FREQUENCY [to FREQUENCY] INSTRUMENT [VOLUME]
//         song AT BEAT INSTRUMENT VOLUME "c4 e4:2 - c4+e4+g4"     beats in seconds; "-" rests
//
// Instruments: bell, pluck, flute, strings, drum and noise.

#pragma once

#include "script.h"

class Sounds {
public:
    explicit Sounds(const Script& script);
    void write(const std::string& package) const; // Into its folder "Sound".

private:
    struct Sound {
        std::string name;
        std::vector<float> samples;
        bool isLoop = false;

        void tone(double at, double length, double from, double to, const std::string& instrument, double volume);
    };
    std::vector<Sound> m_sounds;
};
