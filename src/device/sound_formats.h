// Reads sounds while they play: pairs of samples, left and right, at one rate for all.

#pragma once

#include "device/sound.h"

class SampleReader {
public:
    static constexpr int rate = 44100; // Pairs a second.

    virtual ~SampleReader() = default;
    virtual void seek(double milliseconds) = 0;
    virtual int read(float* pairs, int count) = 0; // Returns the number of pairs read, 0 at the end.
};

class ReadableSound : public Sound {
public:
    static std::shared_ptr<ReadableSound> load(std::string bytes); // MP3 or WAV. Throws an Error on anything else.
    virtual std::unique_ptr<SampleReader> open() const = 0; // Works on any thread.
};
