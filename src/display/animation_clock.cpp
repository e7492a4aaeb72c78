/*
 * Keeps a list of objects and advances them by the seconds of a pass, in the order they were
 * added. Delayed and repeated calls are such objects too, so one list serves both. Removing merely
 * blanks an entry, and the end of advanceTime() sweeps out blank, retired and completed ones;
 * between passes the list may hold blanks.
 */
#include "display/animation_clock.h"

#include "display/tween.h"

REFLECT(AnimationClock, Object, add, remove, contains, delayCall, repeatCall, removeByID, removeTweens, purge,
    advanceTime, readonly(elapsedTime));

// A function that is called after some time.
class ClockCall final : public Object, public Animated {
public:
    void advanceTime(double elapsed) override
    {
        // Time left over counts for the next call: with an interval of 0.5 and 1.2 elapsed, a
        // repeating call is made twice and 0.2 stays. Starting from 0, `times` goes below zero at
        // once and so doesn't end the repeating.
        m_time += elapsed;
        while (m_time >= seconds && !m_isDone) {
            m_time -= seconds;
            m_isDone = --times == 0;
            const std::vector<Value> given = arguments;
            function.call(std::span<const Value>(given));
            // With no interval `m_time` wouldn't fall below it, so there is one call a pass.
            if (seconds <= 0)
                break;
        }
    }

    Function function;
    double seconds = 0;
    int times = 1;
    std::vector<Value> arguments;

    bool isComplete() const override { return m_isDone; }

private:
    bool m_isDone = false;
    double m_time = 0;
};
REFLECT(ClockCall, Object);

int AnimationClock::start(Ref<Object> object)
{
    auto* animated = dynamic_cast<Animated*>(object.get());
    if (!animated)
        throw Error("the animation clock can't advance " + Value(object).toText().string());
    // Numbers begin at 1; a blank entry has 0.
    m_entries.push_back({ std::move(object), animated, ++m_lastID });
    return m_lastID;
}

void AnimationClock::add(const Ref<Object>& animated)
{
    if (animated && !animated->isRetired() && !contains(animated))
        start(animated);
}

void AnimationClock::remove(const Ref<Object>& animated)
{
    for (Entry& entry : m_entries) // The entries stay in place, since a pass may be under way.
        if (entry.object == animated)
            entry = {};
}

bool AnimationClock::contains(const Ref<Object>& animated) const
{
    return std::ranges::any_of(m_entries, [&](const Entry& entry) { return entry.object == animated; });
}

int AnimationClock::delayCall(const Function& function, double seconds, Arguments arguments)
{
    return repeatCall(function, seconds, 1, arguments);
}

int AnimationClock::repeatCall(const Function& function, double seconds, int times, Arguments arguments)
{
    const Ref<ClockCall> call = make<ClockCall>();
    call->function = function;
    call->seconds = seconds;
    call->times = times;
    call->arguments.assign(arguments.begin(), arguments.end());
    return start(call);
}

void AnimationClock::removeByID(int id)
{
    for (Entry& entry : m_entries)
        if (entry.id == id)
            entry = {};
}

void AnimationClock::removeTweens(const Ref<Object>& target)
{
    for (Entry& entry : m_entries)
        if (const auto* tween = dynamic_cast<Tween*>(entry.object.get()); tween && tween->target == target)
            entry = {};
}

void AnimationClock::purge()
{
    for (Entry& entry : m_entries)
        entry = {};
}

void AnimationClock::advanceTime(double seconds)
{
    // A callback may drop the last other reference to the clock, whose list the sweep still needs.
    const Ref<AnimationClock> kept = this;
    m_elapsed += seconds;
    const std::size_t count = m_entries.size();
    const struct Sweep { // Clears the entries that have ended, also when one throws.
        std::vector<Entry>& entries;
        ~Sweep()
        {
            // A blank entry has no `animated`, so the object is tested first.
            std::erase_if(entries, [](const Entry& entry) {
                return !entry.object || entry.object->isRetired() || entry.animated->isComplete();
            });
        }
    } sweep{ m_entries };
    // The entry is copied, since a callback may add to the list and move it in memory, or blank
    // the entry while its object is still at work.
    for (std::size_t index = 0; index < std::min(count, m_entries.size()); ++index) // A pass inside this one may sweep.
        if (const Entry entry = m_entries[index]; entry.object && !entry.object->isRetired())
            entry.animated->advanceTime(seconds);
}
