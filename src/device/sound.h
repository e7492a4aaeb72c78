// Sounds and the mixer that plays them. Ends are told in the frame's time, with or without a sound card.

#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

class Sound { // A sound that is decoded, or is decoded while it plays.
public:
    virtual ~Sound() = default;
    virtual double length() const = 0; // Milliseconds.
};

struct Playing {
    double position = 0; // Milliseconds from the sound's start.
    int times = 1; // 0 for endless.
    double volume = 1;
};

class Channel { // One playing of a sound. It goes on without its handle, until stop().
public:
    virtual ~Channel() = default;
    virtual double volume() const = 0;
    virtual void volume(double) = 0;
    virtual void fade(double to, double milliseconds) = 0;
    virtual void balance(double leftToLeft, double leftToRight, double rightToLeft, double rightToRight) = 0;
    virtual double position() const = 0;
    virtual bool isPlaying() const = 0;
    virtual void stop(double fadeLength = 0) = 0; // Fades out first, for `fadeLength` milliseconds. Tells no end.

    std::function<void()> onEnd;
};

class Mixer {
public:
    virtual ~Mixer() = default;
    virtual std::shared_ptr<Sound> load(std::string bytes) = 0; // MP3 or WAV. Throws an Error on anything else.
    virtual std::shared_ptr<Channel> play(std::shared_ptr<Sound>, Playing = {}) = 0;
    virtual double volume() const = 0;
    virtual void volume(double) = 0; // The volume of everything.
    virtual void stopAll() = 0;
    virtual void poll() = 0; // Tells the ends that are due.
};
