// Sounds for tests, and what a sound card would get.

#pragma once

#include "device/device.h"
#include "device/sound_mixer.h"

#include <cmath>

// A second of sound, with a constant level on each side.
inline std::string wave(int left = 16384, int right = 8192)
{
    std::string bytes;
    const auto put = [&](std::string_view name, std::initializer_list<std::pair<unsigned, int>> numbers) {
        bytes += name;
        for (auto [number, size] : numbers)
            for (; size > 0; --size, number >>= 8)
                bytes += static_cast<char>(number & 255);
    };
    constexpr unsigned rate = 44100;
    put("RIFF", { { 36 + 4 * rate, 4 } });
    put("WAVEfmt ", { { 16, 4 }, { 1, 2 }, { 2, 2 }, { rate, 4 }, { 4 * rate, 4 }, { 4, 2 }, { 16, 2 } });
    put("data", { { 4 * rate, 4 } });
    for (unsigned index = 0; index < rate; ++index)
        put("", { { left, 2 }, { right, 2 } });
    return bytes;
}

// What a sound card gets: the last pair of so many milliseconds.
inline std::pair<double, double> hear(Device& device, double milliseconds = 10)
{
    std::vector<float> pairs(2 * static_cast<std::size_t>(milliseconds * 44.1));
    static_cast<SoundMixer&>(device.mixer()).mix(pairs.data(), static_cast<int>(pairs.size() / 2));
    const auto rounded = [](double level) { return std::round(level * 1000) / 1000; };
    return { rounded(pairs[pairs.size() - 2]), rounded(pairs.back()) };
}
