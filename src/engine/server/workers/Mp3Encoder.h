// Makes an MP3 of recorded sound, piece by piece: 32-bit floats, one channel, 44,100 a second.

#pragma once

#include <cstddef>
#include <string>

class Mp3Encoder {
public:
    explicit Mp3Encoder(std::string samples);
    ~Mp3Encoder();
    Mp3Encoder(const Mp3Encoder&) = delete;
    Mp3Encoder& operator=(const Mp3Encoder&) = delete;

    bool proceed(); // Encodes the next second; false once everything is in `bytes`.

    std::string bytes;

private:
    void encodeBlock();

    std::string m_samples;
    std::size_t m_place = 0;
    struct shine_global_flags* m_encoder;
};
