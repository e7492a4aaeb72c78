#include "Games/Shops/HeldButtons.h"

#include "shell/Config.h"
#include "shell/Tool_ObjUtils.h"

REFLECT(HeldButtons, Object);

void HeldButtons::construct(const Ref<MyViewAllCompsController>& controls, Pace pace, const Function& fun)
{
    m_pace = pace;
    m_fun = fun;
    controls->Fun_mbc_down = bind<&HeldButtons::onDown>(this);
    controls->Fun_mbc_up = bind<&HeldButtons::onUp>(this);
    m_frames = make<MainManagerOne>();
    m_frames->addEnterFrameFun(bind<&HeldButtons::onFrame>(this));
}

void HeldButtons::destroyF()
{
    m_fun = nullptr;
    destroy(m_frames);
    retire();
}

void HeldButtons::onDown(const Text& name)
{
    if (m_held || name.startsWith("btn_确定") || name == "btn_取消")
        return;
    m_held = name;
    m_sinceStep = m_sinceGrowth = 0;
    m_size = 1;
    m_hasStepped = false;
    if (m_pace != PerSecond)
        step();
}

void HeldButtons::onUp(const Text& name)
{
    if (name != m_held)
        return;
    if (!m_hasStepped)
        step();
    m_held = nullptr;
}

void HeldButtons::onFrame()
{
    constexpr int largest = 50;
    if (!m_held)
        return;
    const int second = static_cast<int>(Config::playSpeedTrue);
    if (m_pace == PerSecond && ++m_sinceGrowth > second) {
        m_sinceGrowth = 0;
        m_size = std::min(m_size + 1, largest);
    }
    if (++m_sinceStep < (m_pace == PerSecond ? second / 10 : second / 4 + 1))
        return;
    m_sinceStep = 0;
    step();
    if (m_pace == Growing)
        ++m_size;
}

void HeldButtons::step()
{
    m_hasStepped = true;
    if (const Function fun = m_fun)
        fun(m_held.contains("加") ? m_size : -m_size);
}
