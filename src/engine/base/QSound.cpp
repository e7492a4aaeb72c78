#include "engine/base/QSound.h"

#include "device/device.h"

REFLECT(QSound, Object, readonly(length));
REFLECT(QSoundChannel, Object, stop, readonly(position), volume, balance);

double QSound::length() const { return m_sound->length(); }

void QSoundChannel::construct(const Ref<QSound>& sound, double position, double volume, const End& onEnd)
{
    m_sound = sound;
    m_onEnd = onEnd;
    play(position, volume);
}

void QSoundChannel::play(double position, double volume)
{
    m_channel = Device::current().mixer().play(m_sound->m_sound, { .position = position, .volume = volume });
    m_channel->onEnd = m_onEnd;
}

void QSoundChannel::stop()
{
    m_isStopped = true;
    m_channel->stop();
}

void QSoundChannel::resume()
{
    if (std::exchange(m_isStopped, false))
        play(position(), volume());
}

double QSoundChannel::position() const { return m_channel->position(); }
double QSoundChannel::volume() const { return m_channel->volume(); }
void QSoundChannel::volume(double volume) { m_channel->volume(volume); }

void QSoundChannel::balance(double leftToLeft, double leftToRight, double rightToLeft, double rightToRight)
{
    m_channel->balance(leftToLeft, leftToRight, rightToLeft, rightToRight);
}
