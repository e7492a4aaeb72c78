// What the last frames cost, in the upper left corner: for those who work on the game.

#pragma once

#include "display/container.h"

class TextField;

class Overlay final : public Sprite {
public:
    void construct();
    void count(double logic, double drawing); // Milliseconds of a frame.

private:
    struct Time {
        double sum = 0;
        double most = 0;
        void add(double);
    };
    static constexpr int frames = 15; // The frames between two updates: a text that changes with each cannot be read.

    Ref<TextField> m_text;
    Time m_logic;
    Time m_drawing;
    int m_count = 0;
};

template <>
Class& classOf<Overlay>();
