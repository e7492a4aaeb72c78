#include "shell/MySoundManagerOne.h"

REFLECT(MySoundManagerOne, Object, playBackMusic, playMusic, playSound, stopMusic, setVol, stopAll, autoClear, nowMic,
    Arr_Mic);

void MySoundManagerOne::destroyF()
{
    if (autoClear) {
        stopAll();
        if (nowMic)
            stopMusic(nowMic);
    }
    retire();
}

void MySoundManagerOne::playBackMusic(const Text& name, double vol, double sTime, double fadeTime)
{
    if (isRetired())
        return;
    if (nowMic)
        stopMusic(nowMic);
    nowMic = name;
    m_manager->playMusic(name, vol, nullptr, sTime, SoundManagerMy::endless, fadeTime);
}

void MySoundManagerOne::playMusic(
    const Text& name, double vol, const Function& stopF, double sTime, int loop, double fadeTime)
{
    if (isRetired() || Arr_Mic->indexOf(name) >= 0)
        return;
    Arr_Mic->add(name);
    m_manager->playMusic(name, vol, stopF, sTime, loop, fadeTime);
}

void MySoundManagerOne::playSound(const Text& name, double vol)
{
    if (!isRetired() && !name.isEmpty())
        m_manager->playSound(name, vol);
}

void MySoundManagerOne::stopMusic(const Text& name, double fadeTime)
{
    m_manager->stopMusic(name, fadeTime);
    Arr_Mic->remove(name);
    if (name == nowMic)
        nowMic = nullptr;
}

void MySoundManagerOne::setVol(const Text& name, double vol) { m_manager->setVol(vol, name); }

void MySoundManagerOne::stopAll()
{
    while (Arr_Mic->length() > 0)
        stopMusic(Arr_Mic->at(0).text());
}
