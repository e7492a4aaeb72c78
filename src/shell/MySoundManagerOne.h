// The sounds of one owner. Its destroyF stops the music that it started.

#pragma once

#include "shell/SoundManagerMy.h"

class MySoundManagerOne final : public Object {
public:
    void destroyF();

    void playBackMusic(const Text& name, double vol = -1, double sTime = 0, double fadeTime = 0); // Replaces the last.
    void playMusic(const Text& name, double vol = -1, const Function& stopF = nullptr, double sTime = 0,
        int loop = SoundManagerMy::endless, double fadeTime = 0); // Ignored until the name's last music was stopped.
    void playSound(const Text& name, double vol = -1);
    void stopMusic(const Text& name, double fadeTime = 0);
    void setVol(const Text& name, double vol);
    void stopAll(); // Stops all but what playBackMusic started.

    bool autoClear = true;
    Text nowMic;
    Ref<List> Arr_Mic = list(); // What playMusic started.

private:
    Ref<SoundManagerMy> m_manager = SoundManagerMy::getInstance();
};

template <>
Class& classOf<MySoundManagerOne>();
