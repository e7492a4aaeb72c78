// Mixes what plays. Positions, fades and ends follow the frame's time; a sound card, if there is one, fetches what is
// to be heard on a thread of its own.

#pragma once

#include "device/sound.h"

#include <array>
#include <mutex>
#include <vector>

class Device;

class SoundMixer final : public Mixer {
public:
    explicit SoundMixer(Device& device) : m_device(device) { }
    ~SoundMixer() override { SoundMixer::stopAll(); }

    std::shared_ptr<Sound> load(std::string bytes) override;
    std::shared_ptr<Channel> play(std::shared_ptr<Sound>, Playing) override;
    double volume() const override { return m_volume; }
    void volume(double volume) override { m_volume = volume; }
    void stopAll() override;
    void poll() override;

    void mix(float* pairs, int count); // The next pairs of samples, left and right, for the sound card.

private:
    class Playback;
    struct Voice;

    Device& m_device;
    double m_volume = 1;
    std::vector<std::shared_ptr<Playback>> m_playbacks;

    std::mutex m_mutex; // Guards the voices.
    std::vector<std::shared_ptr<Voice>> m_voices;
    std::vector<float> m_read;
};
