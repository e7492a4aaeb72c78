#include "object/statics.h"

#include <ranges>
#include <vector>

namespace {

struct Entry {
    Lifetime lifetime;
    std::function<void()> reset;
};

// Never destroyed: at the end of the program the classes of the first values go before them.
std::vector<Entry>& entries()
{
    static auto* const entries = new std::vector<Entry>;
    return *entries;
}

} // namespace

Statics::Statics(Lifetime lifetime, std::function<void()> reset)
{
    entries().push_back({ lifetime, std::move(reset) });
}

void Statics::reset(Lifetime lifetime)
{
    for (std::size_t index = entries().size(); index-- > 0;)
        if (entries()[index].lifetime <= lifetime)
            entries()[index].reset();
}
