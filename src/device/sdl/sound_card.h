// Plays what the mixer mixes. Without a sound card there is silence, and all else goes on.

#pragma once

#include <SDL.h>

class SoundMixer;

class SoundCard {
public:
    explicit SoundCard(SoundMixer&);
    SoundCard(const SoundCard&) = delete;
    SoundCard& operator=(const SoundCard&) = delete;
    ~SoundCard();

private:
    SDL_AudioDeviceID m_device = 0;
};
