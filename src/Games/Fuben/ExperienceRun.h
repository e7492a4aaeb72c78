// A hero's bar of experience on its way from before a run to after it, in two seconds.

#pragma once

class ExperienceRun {
public:
    ExperienceRun() = default;
    // Shares of the bar, and levels.
    ExperienceRun(double before, double after, int levelBefore, int levelAfter);

    bool step(); // A frame. True when a level is reached.
    bool isOver() const { return m_framesLeft == 0; }
    double bar() const { return m_bar; }
    int level() const { return m_level; }

private:
    static constexpr int frames = 60;

    double m_bar = 0;
    double m_after = 0;
    double m_way = 0; // The bar's way in a frame.
    int m_level = 0;
    int m_levelAfter = 0;
    int m_framesLeft = 0;
};
