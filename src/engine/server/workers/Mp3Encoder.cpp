#include "engine/server/workers/Mp3Encoder.h"

#include "object/object.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <vector>

extern "C" {
#include <shine/layer3.h>
}

static constexpr int sampleRate = 44100;

Mp3Encoder::Mp3Encoder(std::string samples) : m_samples(std::move(samples))
{
    shine_config_t settings{};
    shine_set_config_mpeg_defaults(&settings.mpeg);
    settings.mpeg.mode = MONO;
    settings.wave.channels = PCM_MONO;
    settings.wave.samplerate = sampleRate;
    m_encoder = shine_initialise(&settings);
    if (!m_encoder)
        throw Error("the MP3 encoder does not start");
}

Mp3Encoder::~Mp3Encoder() { shine_close(m_encoder); }

void Mp3Encoder::encodeBlock()
{
    std::vector<std::int16_t> block(shine_samples_per_pass(m_encoder)); // The last one ends in silence.
    for (std::int16_t& sample : block) {
        float value = 0;
        if (m_samples.size() - m_place < sizeof value)
            break;
        std::memcpy(&value, m_samples.data() + m_place, sizeof value);
        m_place += sizeof value;
        sample = static_cast<std::int16_t>(std::isnan(value) ? 0 : std::clamp(value, -1.0f, 1.0f) * 32767);
    }
    int size = 0;
    const unsigned char* const encoded = shine_encode_buffer_interleaved(m_encoder, block.data(), &size);
    bytes.append(reinterpret_cast<const char*>(encoded), size);
}

bool Mp3Encoder::proceed()
{
    const std::size_t end = m_place + sampleRate * sizeof(float);
    while (m_samples.size() - m_place >= sizeof(float)) {
        if (m_place >= end)
            return true;
        encodeBlock();
    }
    int size = 0;
    const unsigned char* const rest = shine_flush(m_encoder, &size);
    bytes.append(reinterpret_cast<const char*>(rest), size);
    return false;
}
