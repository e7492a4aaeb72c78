#include "Games/Fuben/exploration.h"

#include "Games/Fuben/Map/map_data.h"
#include "Games/Fuben/ViewClass_Fuben.h"
#include "Games/Fuben/dungeon_run.h"
#include "Games/Models/PlayerMain.h"
#include "Games/Models/records.h"
#include "net/CMD/commands.h"
#include "shell/MainManager.h"

static constexpr const char* kinds[] = { "room", "hide", "enemy", "box" };

static void send(const Value& state)
{
    const Ref<CMD106> report = make<CMD106>();
    report->writeValue_Dic("操作", "修改副本状态");
    report->writeValue_Dic("状态", state);
    report->sendF(false);
    MainManager::getInstence()->MEM->dispatchF(PlayerMain::changed("Dic_Fuben"));
}

static Value stateOf(int mission)
{
    const Value record = DungeonRun::record(mission);
    if (!record["状态"].isObject())
        record.set("状态", ::record());
    const Value state = record["状态"];
    for (const char* kind : kinds)
        if (!state[kind].isObject())
            state.set(kind, ::record());
    return state;
}

void Exploration::begin(int mission)
{
    const Value state = stateOf(mission);
    complete(state, ViewClass_Fuben::mapData);
    send(state);
}

void Exploration::complete(const Value& state, const Value& map)
{
    const auto hasGround = [&](const Square& square) { return !MapData::groundAt(map, square).isAbsent(); };
    const auto hasThing = [&](const Square& square) { return !MapData::thingAt(map, square).isAbsent(); };
    const auto add = [&](const char* kind, const Value& key) {
        if (state[kind][key].isAbsent())
            state[kind].set(key, false);
    };
    for (const auto& [key, entry] : entriesOf(map["组件"])) {
        const Square square = Square::parse(key.text()).value_or(Square{ -1, -1 });
        const bool hasRow = map["物品"][square.row].as<List>();
        if (!hasGround(square) || (hasRow && !hasThing(square)))
            continue;
        if (entry["Name"].text().contains("Room"))
            add("room", key);
        if (entry["Hide"] == Value(true))
            add("hide", key);
        if (entry["box"] == Value(true))
            add("box", key);
    }
    for (const auto& [key, entry] : entriesOf(map["事件"]))
        if (entry["事件"].text().contains("Enemy") && hasGround(Square::parse(key.text()).value_or(Square{ -1, -1 })))
            add("enemy", key);
    for (const char* kind : kinds)
        for (const auto& [key, isDone] : entriesOf(state[kind])) {
            const Square square = Square::parse(key.text()).value_or(Square{ -1, -1 });
            const bool needsThing = kind == std::string_view("room") || kind == std::string_view("hide");
            if (!hasGround(square) || (needsThing && !hasThing(square)))
                state[kind].as<Map>()->remove(key); // The map has changed since.
        }
}

void Exploration::done(int mission, const char* kind, const Square& square)
{
    const Value state = stateOf(mission);
    const Value known = state[kind][square.key()];
    if (known == Value(true))
        return;
    state[kind].set(square.key(), true);
    send(state);
}

double Exploration::degree(const Value& mission)
{
    if (mission["探索奖励"] == Value(true))
        return 1;
    int all = 0, done = 0;
    for (const auto& [kind, squares] : entriesOf(mission["状态"]))
        for (const auto& [square, isDone] : entriesOf(squares)) {
            ++all;
            done += isDone == Value(true);
        }
    return all > 0 ? double(done) / all : 0;
}

// 0.57 is a little less than 57 hundredths.
Text Exploration::percent(double degree) { return Value(static_cast<int>(degree * 100 + 1e-9)).toText() + "%"; }

Value Exploration::searched()
{
    Value& run = ViewClass_Fuben::InfoFuben;
    if (!run.isObject())
        run = record();
    if (!run["解锁隐藏"].isObject())
        run.set("解锁隐藏", record());
    return run["解锁隐藏"];
}
