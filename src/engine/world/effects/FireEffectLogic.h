// A sprite that burns: while the fire is on, one flame follows the other, each where he was when it began.

#pragma once

#include "engine/movie/QMovieClip.h"

class WorldSprite;

class FireEffectLogic final : public Object {
public:
    void construct(const Ref<WorldSprite>& sprite);
    void dispose();

    void start(); // Not within 300 ms of a stop.
    void stop(); // What burns burns down.
    double timeScale() const { return m_timeScale; }
    void timeScale(double);

private:
    void burn();
    void onFlame(const Ref<Event>&);

    WorldSprite* m_sprite = nullptr;
    Ref<QMovieClip> m_flame; // The newest one.
    bool m_isBurning = false;
    double m_lastChange = 0;
    double m_timeScale = 1;
};

template <>
Class& classOf<FireEffectLogic>();
