#include "synth.h"

#include <lame/lame.h>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <map>
#include <memory>
#include <numbers>
#include <random>
#include <stdexcept>

namespace {

struct Partial {
    double pitch; // As a multiple of the tone's.
    double volume;
    double decay; // By how much it falls in a second, as a power of e.
};

struct Instrument {
    std::vector<Partial> partials;
    double attack; // Seconds
    double release; // After the tone's end
    double noise = 0; // A breath, or all of it.
    double noiseDecay = 0;
    double vibrato = 0; // Share of the pitch
    bool isStruck = false; // Sounds on until it has died away, whatever the tone's length.
};

std::vector<Partial> harmonics(int count, double fall, double decay, double decayFall = 0)
{
    std::vector<Partial> partials;
    for (int number = 1; number <= count; ++number)
        partials.push_back({ double(number), std::pow(number, -fall), decay + decayFall * number });
    return partials;
}

std::vector<Partial> detuned(std::vector<Partial> partials, double by)
{
    const std::size_t count = partials.size();
    for (std::size_t index = 0; index < count; ++index)
        for (const double side : { 1 - by, 1 + by })
            partials.push_back({ partials[index].pitch * side, partials[index].volume * 0.7, partials[index].decay });
    return partials;
}

const std::map<std::string, Instrument> instruments = {
    { "harp", { harmonics(7, 1.3, 1.2, 0.8), 0.003, 0.2, 0, 0, 0, true } },
    { "lute", { harmonics(10, 0.9, 3, 1.4), 0.002, 0.1, 0.05, 60, 0, true } },
    { "flute", { { { 1, 1, 0 }, { 2, 0.25, 0 }, { 3, 0.08, 0 } }, 0.07, 0.12, 0.02, 0, 0.006 } },
    { "strings", { detuned(harmonics(7, 1.1, 0), 0.004), 0.35, 0.5, 0, 0, 0.003 } },
    { "cello", { detuned(harmonics(9, 1, 0.6), 0.002), 0.03, 0.12, 0.01, 0, 0.002 } },
    { "horn", { harmonics(8, 0.8, 0.3), 0.05, 0.15, 0, 0, 0.003 } },
    { "bass", { harmonics(4, 1.6, 1.5), 0.008, 0.1 } },
    { "bell", { { { 1, 1, 1.6 }, { 2.76, 0.5, 2.6 }, { 5.4, 0.25, 5 }, { 8.9, 0.1, 9 } }, 0.001, 0.3, 0, 0, 0, true } },
    { "drum", { { { 1, 1, 9 }, { 1.6, 0.4, 16 } }, 0.001, 0.05, 0.25, 70, 0, true } },
    { "snare", { { { 1, 0.4, 22 } }, 0.001, 0.05, 0.8, 20, 0, true } },
    { "shaker", { {}, 0.004, 0.02, 0.5, 45, 0, true } },
    { "sweep", { { { 1, 1, 3 }, { 2, 0.3, 5 } }, 0.004, 0.03 } },
    { "wind", { {}, 0.08, 0.15, 1, 4 } },
};

double sine(double turns) // From a table: there are hundreds of millions of them.
{
    constexpr int size = 4096;
    static const std::vector<float> table = [] {
        std::vector<float> values(size);
        for (int index = 0; index < size; ++index)
            values[index] = static_cast<float>(std::sin(index * 2 * std::numbers::pi / size));
        return values;
    }();
    return table[static_cast<std::size_t>(static_cast<std::int64_t>(turns * size)) % size];
}

} // namespace

bool isInstrument(const std::string& name) { return instruments.contains(name); }

void play(const std::string& name, const Tone& tone, double start, Samples& into)
{
    const Instrument& instrument = instruments.at(name);
    double slowest = instrument.noiseDecay > 0 ? instrument.noiseDecay : 1e9;
    for (const Partial& partial : instrument.partials)
        slowest = std::min(slowest, partial.decay);
    const double held = instrument.isStruck ? std::min(5 / std::max(slowest, 0.5), 6.0) : tone.seconds;
    const auto first = static_cast<std::size_t>(start * sampleRate);
    const auto count = static_cast<std::size_t>((held + instrument.release) * sampleRate);
    if (into.size() < first + count)
        into.resize(first + count);

    struct Voice {
        double pitch, volume, fade, phase;
    };
    std::vector<Voice> voices;
    for (const Partial& partial : instrument.partials)
        if (std::max(tone.pitch, tone.endPitch) * partial.pitch < sampleRate * 0.45)
            voices.push_back({ partial.pitch / sampleRate, partial.volume, std::exp(-partial.decay / sampleRate), 0 });
    const double noiseFade = std::exp(-instrument.noiseDecay / sampleRate);
    double noise = instrument.noise, breath = 0, pitch = tone.pitch;
    const double glide = std::pow(tone.endPitch / tone.pitch, 1 / std::max(tone.seconds * sampleRate, 1.0));
    std::minstd_rand random(static_cast<unsigned>(first + 1));
    for (std::size_t index = 0; index < count; ++index) {
        const double time = double(index) / sampleRate;
        if (time < tone.seconds)
            pitch *= glide;
        const double shaken = instrument.vibrato > 0
            ? pitch * (1 + instrument.vibrato * std::min(time * 2, 1.0) * sine(time * 5.2))
            : pitch;
        double sum = 0;
        for (Voice& voice : voices) {
            voice.phase += shaken * voice.pitch;
            voice.volume *= voice.fade;
            sum += sine(voice.phase) * voice.volume;
        }
        if (noise > 0) { // It gets its colour from the pitch.
            const double chance = double(random()) / random.max() * 2 - 1;
            breath += (chance - breath) * std::min(pitch * 6 / sampleRate, 1.0);
            sum += breath * noise;
            noise *= noiseFade;
        }
        const double rise = std::min(time / instrument.attack, 1.0);
        const double fall = std::clamp(1 - (time - held) / instrument.release, 0.0, 1.0);
        into[first + index] += static_cast<float>(sum * rise * fall * tone.volume);
    }
}

void addHall(Samples& samples, double share, bool isLoop)
{
    const std::size_t length = samples.size();
    Samples echo(length);
    for (const double milliseconds : { 29.7, 37.1, 41.1, 43.7 }) {
        std::vector<double> line(static_cast<std::size_t>(milliseconds * sampleRate / 1000));
        std::size_t at = 0;
        double soft = 0;
        for (int round = isLoop ? 0 : 1; round < 2; ++round) // The first round of a loop only fills the hall.
            for (std::size_t index = 0; index < length; ++index) {
                const double late = line[at];
                soft += (late - soft) * 0.55; // Walls swallow the high notes first.
                line[at] = samples[index] + soft * 0.82;
                at = (at + 1) % line.size();
                if (round == 1)
                    echo[index] += static_cast<float>(late * share / 4);
            }
    }
    for (std::size_t index = 0; index < length; ++index)
        samples[index] += echo[index];
}

float loudest(const Samples& samples)
{
    float peak = 0;
    for (const float sample : samples)
        peak = std::max(peak, std::abs(sample));
    return peak;
}

std::string toMp3(const Samples& samples)
{
    const std::unique_ptr<lame_global_flags, int (*)(lame_t)> encoder(lame_init(), lame_close);
    lame_set_in_samplerate(encoder.get(), sampleRate);
    lame_set_out_samplerate(encoder.get(), sampleRate);
    lame_set_num_channels(encoder.get(), 1);
    lame_set_VBR(encoder.get(), vbr_default);
    lame_set_VBR_quality(encoder.get(), 4);
    if (lame_init_params(encoder.get()) < 0)
        throw std::runtime_error("the encoder refuses this kind of sound");

    std::string bytes(samples.size() * 5 / 4 + 7200 * 2, '\0'); // As much as the encoder may ever need.
    auto* const target = reinterpret_cast<unsigned char*>(bytes.data());
    const int room = static_cast<int>(bytes.size());
    const int length = lame_encode_buffer_ieee_float(
        encoder.get(), samples.data(), samples.data(), static_cast<int>(samples.size()), target, room);
    const int rest = length < 0 ? length : lame_encode_flush(encoder.get(), target + length, room - length);
    if (rest < 0)
        throw std::runtime_error("the encoder fails");
    bytes.resize(length + rest);
    lame_get_lametag_frame(encoder.get(), target, bytes.size()); // Its place is kept at the beginning.
    return bytes;
}
