#include "device/sdl/sound_card.h"

#include "device/sound_formats.h"
#include "device/sound_mixer.h"

SoundCard::SoundCard(SoundMixer& mixer)
{
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0)
        return;
    SDL_AudioSpec format = {};
    format.freq = SampleReader::rate;
    format.format = AUDIO_F32SYS;
    format.channels = 2;
    format.samples = 1024;
    format.userdata = &mixer;
    format.callback = [](void* mixer, Uint8* bytes, int length) {
        static_cast<SoundMixer*>(mixer)->mix(
            reinterpret_cast<float*>(bytes), length / static_cast<int>(2 * sizeof(float)));
    };
    m_device = SDL_OpenAudioDevice(nullptr, 0, &format, nullptr, 0);
    SDL_PauseAudioDevice(m_device, 0);
}

SoundCard::~SoundCard()
{
    SDL_CloseAudioDevice(m_device);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}
