#include "object/random.h"

#include "object/class.h"
#include "object/statics.h"

#include <deque>
#include <optional>

namespace Random {

static std::uint64_t state = 0x9E3779B97F4A7C15u;
static std::deque<double> fed;
static std::optional<double> fixed;
static const Statics statics(Lifetime::Run, state, fed, fixed);

void seed(std::uint64_t value) { state = value; }

double next()
{
    if (!fed.empty()) {
        const double number = fed.front();
        fed.pop_front();
        return number;
    }
    if (fixed)
        return *fixed;
    std::uint64_t bits = state += 0x9E3779B97F4A7C15u;
    bits = (bits ^ (bits >> 30)) * 0xBF58476D1CE4E5B9u;
    bits = (bits ^ (bits >> 27)) * 0x94D049BB133111EBu;
    return static_cast<double>((bits ^ (bits >> 31)) >> 11) * 0x1p-53;
}

int below(int count) { return count > 0 ? static_cast<int>(next() * count) : 0; }

void always(double number) { fixed = number; }

void feed(std::initializer_list<double> numbers) { fed.insert(fed.end(), numbers); }

} // namespace Random
