// Is the world fair? Somebody plays it.
//
//     JOURNEYS=100 build/quick/test_server --gtest_filter=*Journey.*
//     JOURNEYS="20 1502" ...
//
// plays each mission a hundred times, or one of them twenty times, and prints a table.

#include "server/traveller.h"

#include "object/serial.h"
#include "server/data.h"

#include <cstdio>

namespace {

// Begins each run with the party that the mission is made for, and with food enough.
class Prepared : public Traveller {
public:
    explicit Prepared(const std::string& mission) : Traveller(mission), m_mission(mission)
    {
        for (const auto& [slot, thing] : { std::pair(91, R"({"id":901,"baseid":401,"数量":200})"),
                 std::pair(92, R"({"id":902,"baseid":1,"数量":400})") })
            account().change(
                "修改背包", record({ { slot, record({ { "类型", "道具" }, { "内容", parseJson(thing) } }) } }));
        m_before = account().remember();
    }
    bool runs(int seed, Result& result, double& gold)
    {
        account().restore(deepCopy(m_before));
        const Ref<Map> known = record();
        for (const char* name : { "佣兵", "背包", "gold", "体力" })
            known->set(name, account()[name]);
        server.tell("change " + writeJson(known));
        device.step(2);
        Traveller::seed(seed, server);
        const double before = player->金币;
        const bool hasPassed = passes(m_mission, result);
        gold += hasPassed ? player->金币 - before : 0;
        return hasPassed;
    }

private:
    const std::string m_mission;
    Value m_before;
};

std::vector<std::pair<std::string, Value>> missions()
{
    std::vector<std::pair<std::string, Value>> all;
    const Value floors = Data::table("SData_Dungeon");
    for (const auto& [floor, rows] : *floors.to<Ref<Map>>())
        if (floor != "副本解锁")
            for (const auto& [mission, row] : *rows.to<Ref<Map>>())
                all.emplace_back(mission.toText().string(), row);
    return all;
}

struct Wish { // What JOURNEYS asks for.
    Wish()
    {
        if (const char* text = std::getenv("JOURNEYS"))
            isThere = std::sscanf(text, "%d %7s", &times, only) > 0;
    }
    bool isThere = false;
    int times = 3;
    char only[8] = "";
};

// Legends at the end of each floor are all that is tried, until they are beaten, unless more is asked for.
std::vector<std::string> missionsToTry()
{
    const Wish wish;
    std::vector<std::string> tried;
    for (const auto& [mission, row] : missions()) {
        const bool isLegend = mission != "1102" && !Data::rules("letters")[mission.c_str()].isAbsent();
        if (wish.isThere ? !*wish.only || mission == wish.only : isLegend)
            tried.push_back(mission);
    }
    return tried;
}

class PreparedJourney : public testing::TestWithParam<std::string> {
protected:
    static void SetUpTestSuite()
    {
        std::setvbuf(stdout, nullptr, _IOLBF, 0);
        if (Wish().isThere)
            std::puts("mission  won  rounds  life  falls   food   gold  steps explored");
    }
};

} // namespace

TEST_P(PreparedJourney, PassesTheMission)
{
    const Wish wish;
    const std::string& mission = GetParam();
    Traveller::Result result;
    double gold = 0;
    Prepared traveller(mission);
    for (int seed = 1; seed <= wish.times && (wish.isThere || result.won == 0); ++seed)
        traveller.runs(seed, result, gold);
    if (wish.isThere)
        std::printf("%s    %3d%% %7.1f %4.0f%% %6.1f %6.0f %6.0f %6d %7.0f%%\n", mission.c_str(),
            100 * result.won / wish.times, 1.0 * result.rounds / result.fights, 100 * result.life / result.fights,
            1.0 * result.falls / wish.times, result.food / wish.times, result.won ? gold / result.won : 0,
            result.steps / wish.times, 100 * result.explored / wish.times);
    EXPECT_GE(result.won * 3, wish.isThere ? wish.times : 1) << mission << " is too hard";
}

// Each mission is a test of its own, which the processes of a test run can share out.
INSTANTIATE_TEST_SUITE_P(
    , PreparedJourney, testing::ValuesIn(missionsToTry()), [](const auto& mission) { return mission.param; });

TEST(Journey, TheFirstMissionForgivesAPlayerWhoIsHalfAsleep)
{
    Traveller traveller("new");
    Traveller::seed(1, traveller.server);
    traveller.isAwake = false;
    Traveller::Result result;
    EXPECT_TRUE(traveller.passes("1101", result));
}

// The player starts at the first letter and has what he finds and buys. The first legend ends it unless more is asked.
TEST(Journey, ANewPlayerFindsHisWayUp)
{
    const Wish wish;
    Traveller traveller("new");
    Traveller::seed(1, traveller.server);
    std::setvbuf(stdout, nullptr, _IOLBF, 0);
    if (wish.isThere)
        std::puts("mission tries minutes life falls level   gold  party");
    const std::vector<std::pair<std::string, Value>> all = missions();
    double minutes = 0;
    for (std::size_t index = 0; index < (wish.isThere ? all.size() : 5); ++index) {
        int tries = 1;
        Traveller::Result result;
        for (bool hasPassed = false; !hasPassed; ++tries) {
            ASSERT_LT(tries, 12) << all[index].first << " stops him";
            result = {};
            traveller.prepare();
            hasPassed = traveller.passes(all[index].first, result);
            if (!hasPassed && index > 0) // The player goes back to what he can do.
                traveller.passes(all[index - 1].first, result);
            const double spent = 2 + result.steps * 0.01 + result.rounds * 0.3; // Minutes, with a look around.
            minutes += spent;
            traveller.device.turnClock(spent * 60000);
            traveller.device.step(31);
        }
        if (wish.isThere)
            std::printf("%s  %5d %7.0f %3.0f%% %5d  %s\n", all[index].first.c_str(), tries - 1, minutes,
                100 * result.life / result.fights, result.falls, traveller.state().c_str());
    }
}
