#include "Games/Fuben/ExperienceRun.h"

#include <algorithm>

ExperienceRun::ExperienceRun(double before, double after, int levelBefore, int levelAfter)
    : m_bar(std::clamp(before, 0.0, 1.0)),
      m_after(std::clamp(after, 0.0, 1.0)),
      m_way((after - before + std::max(levelAfter - levelBefore, 0)) / frames),
      m_level(levelBefore),
      m_levelAfter(levelAfter),
      m_framesLeft(frames)
{
}

bool ExperienceRun::step()
{
    if (isOver())
        return false;
    const int before = m_level;
    m_bar = std::max(m_bar + m_way, 0.0);
    if (m_bar >= 1 && m_level < m_levelAfter) {
        m_bar = 0;
        ++m_level;
    }
    m_bar = std::min(m_bar, 1.0);
    if (--m_framesLeft == 0) { // Rounding must not cost a level.
        m_bar = m_after;
        m_level = std::max(m_level, m_levelAfter);
    }
    return m_level > before;
}
