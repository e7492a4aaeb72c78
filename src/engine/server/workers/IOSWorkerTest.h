// What a worker does for the game: it loads files, saves pictures, packs bytes, reads QR codes, makes MP3 of recorded
// sound. A message is [operation, value], an answer [event, value].

#pragma once

#include "device/worker_thread.h"
#include "engine/server/workers/Mp3Encoder.h"

#include <deque>

class IOSWorkerTest final : public WorkerProgram {
public:
    void receive(const Plain& message) override;
    bool proceed() override; // Converts the sounds that wait, one after another.

private:
    void load(const Plain& value);
    void savePicture(const Plain& value);
    void pack(const Plain& value);
    void readCode(const Plain& value);
    void convertSound(const Plain& value);
    void finishSound();

    std::shared_ptr<const std::string> bytesOf(const Plain&) const; // Given as they are, or by the name of shared ones.
    void answer(const char* event, Plain value) const;
    void log(const std::vector<Plain>& pieces) const;

    struct Sound {
        Plain name; // A text or a number.
        std::string samples;
        bool isPacked;
    };
    std::deque<Sound> m_sounds; // The first is being converted.
    std::unique_ptr<Mp3Encoder> m_encoder;
    double m_start = 0;
};
