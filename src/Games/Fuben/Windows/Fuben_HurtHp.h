// The number that jumps off a hero whom an old wound hurts.

#pragma once

#include "Games/Models/views/Leap.h"
#include "display/container.h"

class MainManagerOne;
class MyMC;

class Fuben_HurtHp final : public Sprite {
public:
    Fuben_HurtHp();
    ~Fuben_HurtHp() override;
    void construct(const Value& damage);
    void destroyF() { dispose(); }
    void dispose() override;
    void enterF(); // Once a frame, by itself.

    bool end = false;

private:
    Ref<MyMC> m_clip;
    Ref<MainManagerOne> m_frames;
    Leap m_leap = Leap::any();
};

template <>
Class& classOf<Fuben_HurtHp>();
