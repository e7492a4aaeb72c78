/*
 * Counts frames until more than half a second has passed, then derives `fpsScale` from their rate,
 * unless that differs by 3 or less from `m_rate`.
 */
#include "engine/base/GetCurrFPS.h"

#include "display/stage.h"
#include "engine/base/Util.h"
#include "shell/Config.h"

REFLECT(GetCurrFPS, Object, fpsScale);

void GetCurrFPS::construct()
{
    if (Config::NowGpu && Util::getCurrOS() != "iphone")
        Config::NowGpu->clock->add(this);
}

void GetCurrFPS::advanceTime(double seconds)
{
    m_time += seconds;
    ++m_frames;
    if (m_time <= 0.5)
        return;
    double rate = std::max(45.0, m_frames / m_time);
    m_time = m_frames = 0;
    if (std::abs(rate - m_rate) <= 3)
        return;
    m_rate = static_cast<int>(rate);
    // 57 counts as 60 and gives 1; 52 stays and gives 1.15.
    if (std::abs(rate - 60) < 5)
        rate = 60;
    else if (std::abs(rate - 45) < 5)
        rate = 45;
    fpsScale = 60 / rate;
}
