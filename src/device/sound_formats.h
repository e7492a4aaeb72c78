// Reads sounds while they play: pairs of samples, left and right, at one rate for all.

#pragma once

#include "device/sound.h"

class SampleReader {
public:
    static constexpr int rate = 44100; // Pairs a second.

    virtual ~SampleReader() = default;
    virtual void seek(double milliseconds) = 0;
    virtual int read(float* pairs, int count) = 0; // How many there were; none at the end.
};

class ReadableSound : public Sound {
public:
    static std::shared_ptr<ReadableSound> load(std::string bytes); // MP3 or WAV. Throws an Error on anything else.
    virtual std::unique_ptr<SampleReader> open() const = 0; // On any thread.
};
