// A thing from a bag: it rises, shines, curves over to the player's sprite and shrinks into him.

#pragma once

#include "engine/movie/QMovieClip.h"

class QPropIco final : public QMovieClip {
public:
    void construct(const Value& library);
    void dispose() override;

    double delayNum = 0; // Milliseconds before it rises.

private:
    void onStage();
    void rise();
    void shine();
    void onFrame();
    void steer(const Point& way, double now);
    void arrive();

    Ref<QMovieClip> m_shine; // Null until it flies.
    double m_heading = 0; // Radians
    double m_speed = 0;
    double m_start = 0; // When it began to shine.
    double m_turn = 0.01; // The share of a turn that it makes at once; it doubles.
    double m_lastDoubling = 0;
    bool m_hasArrived = false;
};

template <>
Class& classOf<QPropIco>();
