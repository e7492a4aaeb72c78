#include "display/stage.h"
#include "drive/drive.h"
#include "object/console.h"

#include <benchmark/benchmark.h>

#include <ctime>
#include <sstream>

namespace {

// Milliseconds that this thread has worked. Waiting for others does not count.
double worked()
{
    std::timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

// The longest frame from the start of the game to the login form, with its drawing, and when it came. It takes the
// memory settings of `run`, and a process of its own: a second start would find the memory ready.
void longestFrameOfTheStart(benchmark::State& state)
{
    const auto log = std::exchange(Console::onLine, [](std::string_view) {});
    for (const auto _ : state) {
        std::ostringstream output;
        Drive drive({ .device = { .hasGpu = true, .isHurried = true }, .server = "" }, output);
        drive.line("start");
        double longest = 0, total = 0;
        for (int frame = 1; frame < 200; ++frame) {
            const double before = worked();
            drive.hand().step();
            Screen::current().draw();
            const double time = worked() - before;
            total += time;
            if (time > longest)
                state.counters["frame"] = frame;
            longest = std::max(longest, time);
        }
        if (!findNode("btn_登录"))
            return state.SkipWithError("the login form did not come");
        state.counters["total"] = total;
        state.SetIterationTime(longest / 1000);
    }
    Console::onLine = log;
}

} // namespace

BENCHMARK(longestFrameOfTheStart)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(1);
