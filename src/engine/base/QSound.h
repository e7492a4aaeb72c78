// A sound of the engine, and one playing of it, as clips and scripts hold them.

#pragma once

#include "object/class.h"

#include <functional>
#include <memory>

class Channel;
class Sound;

class QSound final : public Object {
public:
    void construct(const std::shared_ptr<Sound>& sound) { m_sound = sound; }
    double length() const; // Milliseconds

private:
    friend Ref<QSound>;
    friend class QSoundChannel;
    QSound() = default;

    std::shared_ptr<Sound> m_sound;
};

class QSoundChannel final : public Object {
public:
    using End = std::function<void()>;

    void construct(const Ref<QSound>& sound, double position, double volume, const End& onEnd);
    void stop();
    void resume(); // Plays on from where it was stopped; one that plays just goes on.
    double position() const; // Milliseconds; after a stop, the place where it stopped.
    double volume() const;
    void volume(double);
    void balance(double leftToLeft, double leftToRight, double rightToLeft, double rightToRight);

private:
    friend Ref<QSoundChannel>;
    QSoundChannel() = default;

    void play(double position, double volume);

    Ref<QSound> m_sound;
    End m_onEnd;
    std::shared_ptr<Channel> m_channel;
    bool m_isStopped = false;
};

template <>
Class& classOf<QSound>();
template <>
Class& classOf<QSoundChannel>();
