#include "engine/sprites/PersonActs.h"

#include "engine/base/QSetTimeout.h"
#include "engine/sprites/BasicPerson.h"

static std::vector<Text> splitAt(const char* separator, const Text& text)
{
    std::vector<Text> parts;
    const Ref<List> all = text.characters()->split(separator);
    for (const Value& part : all->items)
        parts.push_back(part.text());
    return parts;
}

void PersonActs::gotoAndPlayAct(const Text& act)
{
    restoreSpeed();
    m_steps = splitAt(";", act);
    std::ranges::reverse(m_steps);
    nextAct();
}

void PersonActs::nextAct()
{
    QSetTimeout* const clock = QSetTimeout::getInstance().get();
    clock->clearTimeout(std::exchange(m_timer, 0));
    while (!m_steps.empty()) {
        const std::vector<Text> parts = splitAt(":", m_steps.back());
        m_steps.pop_back();
        if (!m_person.getIsExistLabel(parts[0]))
            continue;
        double time = 0;
        for (std::size_t index = parts.size() - 1; index > 0; --index) {
            static constexpr std::string_view speed = "速率";
            if (!parts[index].startsWith(speed)) {
                if (const double number = Value(parts[index]).number(); time == 0 && number > 0)
                    time = number;
                continue;
            }
            if (m_speed == 0)
                m_speed = m_person.timeScale();
            if (const double factor = Value(parts[index].replaced(speed, "")).number(); factor > 0)
                m_person.timeScale(m_speed * factor);
        }
        if (time > 0) // Set first: the label's first frame may end all.
            m_timer = clock->setTimeout(whileAlive(&m_person, [this] { nextAct(); }), time, {});
        m_person.forceLabel(parts[0]);
        return;
    }
    m_person.isHoleMovie = false;
    m_person.wait();
}

void PersonActs::restoreSpeed()
{
    if (const double own = std::exchange(m_speed, 0); own != 0)
        m_person.timeScale(own);
}

void PersonActs::forgetActs()
{
    QSetTimeout::getInstance()->clearTimeout(std::exchange(m_timer, 0));
    m_steps.clear();
    restoreSpeed();
}
