// Static state and how long it lives. Whatever is registered here is put back to its first value, by a restart of the
// game or, in tests, by the end of the run.
//
//     static const Statics statics(Lifetime::Restart, PlayerMain::DicRoleSource, figures);

#pragma once

#include <functional>
#include <tuple>

enum class Lifetime : bool { Restart, Run };

class Statics {
public:
    template <class... T>
    explicit Statics(Lifetime lifetime, T&... variables)
        : Statics(lifetime, std::function<void()>([&variables..., first = std::tuple<T...>(variables...)] {
              std::tie(variables...) = first;
          }))
    {
    }
    Statics(Lifetime, std::function<void()> reset);

    // Ends everything that lives as long as `lifetime` or shorter, what was registered last first.
    static void reset(Lifetime);
};
