#include "sounds.h"

#include <cmath>
#include <filesystem>
#include <fstream>
#include <numbers>
#include <sstream>

namespace {

constexpr int rate = 44100;

struct Instrument {
    double attack; // Seconds
    double decay; // After which the tone has a third of its strength; 0: it stays until its end.
    std::vector<std::pair<double, double>> partials; // Multiples of the frequency, and their strength.
    double noise = 0;
};

const std::map<std::string, Instrument> instruments = {
    { "bell", { 0.002, 0.35, { { 1, 0.6 }, { 2.01, 0.25 }, { 3.9, 0.12 }, { 5.4, 0.06 } } } },
    { "pluck", { 0.003, 0.28, { { 1, 0.6 }, { 2, 0.3 }, { 3, 0.15 }, { 4, 0.08 } } } },
    { "flute", { 0.06, 0, { { 1, 0.7 }, { 2, 0.12 }, { 3, 0.05 } }, 0.01 } },
    { "strings", { 0.25, 0, { { 1, 0.4 }, { 1.003, 0.3 }, { 2, 0.15 }, { 3.002, 0.1 }, { 4, 0.05 } } } },
    { "drum", { 0.001, 0.09, { { 1, 0.8 }, { 1.6, 0.3 } }, 0.15 } },
    { "noise", { 0.005, 0.08, {}, 0.7 } },
};

double frequencyOf(const std::string& note, const Statement& place)
{
    constexpr int steps[] = { 9, 11, 0, 2, 4, 5, 7 }; // From a to g, above c.
    if (note.size() < 2 || note[0] < 'a' || note[0] > 'g')
        place.fail(note + " is no note");
    const int octave = note.back() - '0';
    return 440 * std::pow(2, (steps[note[0] - 'a'] + (note[1] == '#') + 12 * (octave - 4) - 9) / 12.0);
}

void save(const std::filesystem::path& path, const std::vector<float>& samples)
{
    std::string bytes;
    const auto number = [&](std::uint32_t value, int size) {
        for (int index = 0; index < size; ++index)
            bytes += static_cast<char>(value >> (8 * index));
    };
    const auto size = static_cast<std::uint32_t>(samples.size() * 2);
    bytes += "RIFF";
    number(36 + size, 4);
    bytes += "WAVEfmt ";
    number(16, 4);
    number(1, 2);
    number(1, 2);
    number(rate, 4);
    number(rate * 2, 4);
    number(2, 2);
    number(16, 2);
    bytes += "data";
    number(size, 4);
    for (const float sample : samples) // Soft at its limits.
        number(static_cast<std::uint16_t>(static_cast<std::int16_t>(std::tanh(sample) * 30000)), 2);
    std::ofstream file(path, std::ios::binary);
    if (!file.write(bytes.data(), static_cast<std::streamsize>(bytes.size())))
        throw Error(path.string() + " can't be written");
}

} // namespace

void Sounds::Sound::tone(double at, double length, double from, double to, const std::string& name, double volume)
{
    const Instrument& instrument = instruments.at(name);
    const double tail = instrument.decay > 0 ? instrument.decay * 4 : 0.35,
                 whole = instrument.decay > 0 ? std::max(length, tail) : length + tail;
    double phase = 0;
    unsigned seed = 12345;
    for (int index = 0; index < static_cast<int>(whole * rate); ++index) {
        const double time = double(index) / rate;
        double strength = std::min(1.0, time / instrument.attack) * volume;
        if (instrument.decay > 0)
            strength *= std::exp(-time / instrument.decay);
        else if (time > length)
            strength *= 1 - (time - length) / tail;
        phase += 2 * std::numbers::pi * (from + (to - from) * std::min(1.0, time / length)) / rate;
        double value = 0;
        for (const auto& [multiple, share] : instrument.partials)
            value += share * std::sin(phase * multiple);
        seed = seed * 1664525 + 1013904223;
        value += instrument.noise * (double(seed >> 8) / (1 << 23) - 1);
        std::size_t place = static_cast<std::size_t>(at * rate) + std::size_t(index);
        if (place >= samples.size()) {
            if (!isLoop)
                break;
            place %= samples.size();
        }
        samples[place] += static_cast<float>(value * strength);
    }
}

Sounds::Sounds(const Script& script)
{
    for (const Statement& statement : script.statements) {
        Words head(statement, {});
        Sound sound{ head.text(), std::vector<float>(static_cast<std::size_t>(head.number() * rate)),
            head.takes("loop") };
        for (const Statement& line : statement.below) {
            Words words(line, {});
            const double at = words.number();
            if (line.words[0] == "tone") {
                const double length = words.number(), from = words.number();
                const double to = words.takes("to") ? words.number() : from;
                const std::string instrument = words.text();
                if (!instruments.contains(instrument))
                    words.fail("there is no instrument " + instrument);
                sound.tone(at, length, from, to, instrument, words.isEnd() ? 0.5 : words.number());
            } else if (line.words[0] == "song") {
                const double beat = words.number();
                const std::string instrument = words.text();
                if (!instruments.contains(instrument))
                    words.fail("there is no instrument " + instrument);
                const double volume = words.number();
                std::istringstream notes(words.text());
                double time = at;
                for (std::string note; notes >> note;) {
                    const std::size_t colon = note.find(':');
                    const double length = beat * (colon == note.npos ? 1 : std::stod(note.substr(colon + 1)));
                    std::istringstream chord(note.substr(0, colon));
                    for (std::string one; std::getline(chord, one, '+');)
                        if (one != "-") {
                            const double frequency = frequencyOf(one, line);
                            sound.tone(time, length, frequency, frequency, instrument, volume);
                        }
                    time += length;
                }
            } else {
                line.fail("a sound knows no " + line.words[0]);
            }
        }
        m_sounds.push_back(std::move(sound));
    }
}

void Sounds::write(const std::string& package) const
{
    const std::filesystem::path folder = std::filesystem::path(package) / "Sound";
    std::filesystem::create_directories(folder);
    for (const Sound& sound : m_sounds)
        save(folder / (sound.name + ".mp3"), sound.samples); // The game asks for this ending, whatever the format.
}
