// The script runtime beside Lua, on the same programs.

#include "script/parser/Script.h"

#include <benchmark/benchmark.h>

#ifdef HAS_LUA
#include <lua.hpp>
#endif

namespace {

struct Program {
    const char* name;
    const char* script;
    const char* lua;
    double argument;
    double calls; // Calls of script functions in one run.
};

constexpr Program programs[] = {
    { "recursion", "function run(n) { if (n < 2) { return n; } return run(n - 1) + run(n - 2); }",
        "function run(n) if n < 2 then return n end return run(n - 1) + run(n - 2) end", 25, 242785 },
    { "loop",
        "function run(n) { var t = 0; for (var i = 0; i < n; i++) { if (i % 3 == 0) { t += i * 2; } else { t -= 1; } } "
        "return t; }",
        "function run(n) local t = 0; for i = 0, n - 1 do if i % 3 == 0 then t = t + i * 2 else t = t - 1 end end "
        "return t end",
        100000, 1 },
    { "lists",
        "function run(n) { var l = []; var t = 0; for (var i = 0; i < n; i++) { l[i % 100] = i; t += l[(i >> 1) % 50]; "
        "}"
        "return t; }",
        "function run(n) local l, t = {}, 0; for i = 0, n - 1 do l[i % 100] = i; t = t + l[i // 2 % 50] end return t "
        "end",
        100000, 1 },
    { "fields",
        "var hero = {hp: 0}; function hit(by) { hero.hp += by; return hero.hp; }"
        "function run(n) { for (var i = 0; i < n; i++) { hit(i); } return hero.hp; }",
        "local hero = { hp = 0 }; local function hit(by) hero.hp = hero.hp + by; return hero.hp end "
        "function run(n) for i = 0, n - 1 do hit(i) end return hero.hp end",
        100000, 100000 },
    { "texts",
        "function run(n) { var t = 0; for (var i = 0; i < n; i++) { var s = \"a\" + i; t += s.length; } return t; }",
        "function run(n) local t = 0; for i = 0, n - 1 do local s = \"a\" .. i; t = t + #s end return t end", 100000,
        1 }
};

void count(benchmark::State& state, const Program& program)
{
    state.SetLabel(program.name);
    state.counters["calls"] = benchmark::Counter(program.calls, benchmark::Counter::kIsIterationInvariantRate);
}

void script(benchmark::State& state)
{
    const Program& program = programs[state.range(0)];
    if (!Script::vm)
        Script::init();
    Script::LoadFromString(std::string("class Bench { ") + program.script + " }");
    const Value object = Script::New("Bench");
    for (const auto _ : state)
        benchmark::DoNotOptimize(object.call("run", { program.argument }));
    count(state, program);
}
BENCHMARK(script)->DenseRange(0, std::size(programs) - 1)->Unit(benchmark::kMillisecond);

#ifdef HAS_LUA
void lua(benchmark::State& state)
{
    const Program& program = programs[state.range(0)];
    lua_State* lua = luaL_newstate();
    luaL_openlibs(lua);
    luaL_dostring(lua, program.lua);
    for (const auto _ : state) {
        lua_getglobal(lua, "run");
        lua_pushinteger(lua, static_cast<lua_Integer>(program.argument));
        lua_call(lua, 1, 1);
        lua_pop(lua, 1);
    }
    lua_close(lua);
    count(state, program);
}
BENCHMARK(lua)->DenseRange(0, std::size(programs) - 1)->Unit(benchmark::kMillisecond);
#endif

} // namespace
