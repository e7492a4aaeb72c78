// The rules of dungeons, without a screen.

#include "Games/Fuben/ExperienceRun.h"
#include "Games/Fuben/Fuben_FightStart.h"
#include "Games/Fuben/Map/MyAStar.h"
#include "Games/Fuben/Map/map_data.h"
#include "Games/Fuben/Windows/Fuben_UI_FuhuoWin.h"
#include "Games/Fuben/Windows/Funben_JieSuan.h"
#include "Games/Fuben/exploration.h"
#include "Games/Fuben/lasting_buffs.h"
#include "Games/Models/RoleModel.h"
#include "object/json.h"
#include "warnings.h"

#include <gtest/gtest.h>

namespace {

Ref<List> grid(std::initializer_list<const char*> rows)
{
    const Ref<List> grid = list();
    for (const char* row : rows) {
        const Ref<List> cells = list();
        for (; *row; ++row)
            cells->add(*row == '.' ? 1 : 0);
        grid->add(cells);
    }
    return grid;
}

std::string way(const Ref<List>& rows, const Square& from, const Square& to, bool diagonally = false)
{
    const Ref<MyAStar> search = make<MyAStar>(rows, diagonally);
    const Ref<List> way = search->getRoad(from.row, from.column, to.row, to.column, dictionary({ { 1, true } }));
    return way ? writeJson(way) : "null";
}

} // namespace

TEST(DungeonRules, AWayLeadsThroughOpenSquaresOnly)
{
    const Ref<List> rooms = grid({ "..#.", ".##.", "...." });
    EXPECT_EQ(way(rooms, { 0, 1 }, { 0, 3 }), "[[0,1],[0,0],[1,0],[2,0],[2,1],[2,2],[2,3],[1,3],[0,3]]");
    EXPECT_EQ(way(rooms, { 0, 1 }, { 0, 2 }), "null") << "a wall";
    EXPECT_EQ(way(rooms, { 0, 1 }, { 7, 0 }), "null") << "outside";
    EXPECT_EQ(way(rooms, { 0, 1 }, { 0, 1 }), "[]") << "where it stands";
    EXPECT_EQ(way(grid({ ".#." }), { 0, 0 }, { 0, 2 }), "[]") << "walled off";
    EXPECT_EQ(way(grid({ "..", ".." }), { 0, 0 }, { 1, 1 }), "[[0,0],[1,0],[1,1]]") << "down comes first";
    EXPECT_EQ(way(grid({ "..", ".." }), { 0, 0 }, { 1, 1 }, true), "[[0,0],[1,1]]");
    EXPECT_EQ(way(grid({ ".#", ".." }), { 0, 0 }, { 1, 1 }, true), "[[0,0],[1,0],[1,1]]") << "around the corner";
}

TEST(DungeonRules, AMapTellsWhereOneCanStandWhateverItLacks)
{
    const Value map = parseJson(R"({"w0":80,"h0":80,"地面":[["G1","G2","G3","G1","G1","G9"],null,["G1",null]],
        "物品":[[null,null,null,"I1","I2"],null], "地面资源":{"G1":{"swf":"D"},"G2":{"通行":false},"G3":{"通行":"fase"}},
        "物品资源":{"I1":{"阻挡":false},"I2":{"swf":"D"}}, "地面属性":{"通行":true}, "物品属性":{"阻挡":false,"底层":false},
        "组件":{"0:3":{"Name":"Map_ItemComp_box"},"0:4":{"Name":"Unknown"},"here":{"Name":"Map_ItemComp_box"}},
        "组件属性":{"Map_ItemComp_box":{"Name":"宝箱"}}})");
    for (const char* warning : { "the map lacks a row", "the map has no  地面  G9", "组件  0:4", "组件  here" })
        expectWarning(warning);
    MapData::mend(map);
    EXPECT_EQ(writeJson(MapData::walkGrid(map)), "[[1,0,1,1,0,0],[0,0,0,0,0,0],[1,0,0,0,0,0]]");
    EXPECT_EQ(writeJson(MapData::resource(map, "物品", "I1")), R"({"阻挡":false,"底层":false})");
    EXPECT_TRUE(map["事件"].isObject());

    EXPECT_EQ(Square::parse("12:11"), (Square{ 12, 11 }));
    EXPECT_EQ(Square::parse("12：11"), (Square{ 12, 11 })) << "as one types it in Chinese";
    for (const char* wrong : { "", "12", "12:", "a:b", "1:2:3" })
        EXPECT_FALSE(Square::parse(wrong)) << wrong;
}

TEST(DungeonRules, ExplorationFollowsTheMapAndKeepsWhatIsDone)
{
    const Value map = parseJson(R"({"地面":[["G1","G1","G1","G1","G1",null]],"物品":[["I1","I1","I1",null,null,null]],
        "组件":{"0:0":{"Name":"Map_ItemComp_box","box":true},"0:1":{"Name":"Map_ItemComp_box","Hide":true},
            "0:2":{"Name":"Map_ItemComp_Room"},"0:3":{"Name":"Map_ItemComp_Room"}},
        "事件":{"0:4":{"事件":"Map_Event_Enemy"},"0:5":{"事件":"Map_Event_Enemy"}}})");
    const Value state = parseJson(R"({"room":{"0:3":true},"hide":{"0:1":true},"enemy":{"0:5":true},"box":{}})");
    Exploration::complete(state, map);
    EXPECT_EQ(
        writeJson(state), R"({"room":{"0:2":false},"hide":{"0:1":true},"enemy":{"0:4":false},"box":{"0:0":false}})");
    EXPECT_EQ(Exploration::degree(record({ { "状态", state } })), 0.25);
    EXPECT_EQ(Exploration::degree(record({ { "状态", state }, { "探索奖励", true } })), 1);
    EXPECT_EQ(Exploration::degree(record()), 0);
}

TEST(DungeonRules, OldWoundsHurtWhileWalkingButKillNobodyAndWakeNobody)
{
    const Ref<RoleModel> hurt = make<RoleModel>(), fallen = make<RoleModel>();
    hurt->infoTemp = parseJson(R"({"hp":14,"buff":[{"hp":10,"time":2},{"hp":3,"time":1}]})");
    fallen->infoTemp = parseJson(R"({"hp":0,"buff":[{"hp":10,"time":9}]})");
    const Value party = dictionary({ { 1, hurt }, { 2, fallen }, { 3, make<RoleModel>() } });
    std::string damages;
    const auto onHurt = [&](const Ref<RoleModel>&, const Value& damage) { damages += damage.toText().string() + " "; };
    EXPECT_TRUE(tickLastingBuffs(party, onHurt));
    EXPECT_EQ(writeJson(hurt->infoTemp), R"({"hp":1,"buff":[{"hp":10,"time":1}]})");
    EXPECT_TRUE(tickLastingBuffs(party, onHurt));
    EXPECT_EQ(writeJson(hurt->infoTemp), R"({"hp":1})");
    EXPECT_EQ(fallen->infoTemp["hp"], Value(0));
    EXPECT_EQ(damages, "10 3 10 ");
    EXPECT_FALSE(tickLastingBuffs(dictionary({ { 1, hurt } }), onHurt));
}

TEST(DungeonRules, TheBarOfExperienceShowsEveryLevel)
{
    struct Case {
        double before, after;
        int levelBefore, levelAfter;
        int rises;
    };
    for (const auto& [before, after, levelBefore, levelAfter, rises] :
        std::initializer_list<Case>{ { 0.2, 0.8, 5, 5, 0 }, { 0.5, 0.5, 3, 4, 1 }, { 0, 0, 1, 3, 2 },
            { 0.9, 0.1, 7, 10, 3 }, { 0.6, 0.4, 2, 2, 0 } }) {
        ExperienceRun run(before, after, levelBefore, levelAfter);
        int count = 0;
        for (int frame = 0; frame < 60; ++frame)
            count += run.step();
        EXPECT_TRUE(run.isOver());
        EXPECT_EQ(count, rises) << before;
        EXPECT_EQ(run.level(), levelAfter);
        EXPECT_EQ(run.bar(), after);
    }
}

TEST(DungeonRules, SeatsFoodAndRandomRewards)
{
    const int seats[][2] = { { 2, 1 }, { 4, 2 }, { 6, 4 }, { 9, 7 } };
    for (const auto& [seat, slot] : seats)
        EXPECT_EQ(Fuben_FightStart::getFightPoFromFormationPo(seat), slot);
    EXPECT_EQ(Fuben_UI_FuhuoWin::foodFor(250, 0.1, 20), 2);
    EXPECT_EQ(Fuben_UI_FuhuoWin::foodFor(200, 0.1, 20), 1);
    EXPECT_EQ(Fuben_UI_FuhuoWin::foodFor(200, 0.1, 0), 0) << "a table without the food";

    const Ref<List> rewards
        = Funben_JieSuan::drawnRewards(parseJson(R"({"随机":{"武器":[11,12],"防具":[21]},"关卡奖励":[
        {"类型":"随机武器","品质":2},{"类型":"金币","数量":5},{"类型":"随机防具","品质":3},{"类型":"随机武器","品质":4}]})"));
    std::string drawn;
    for (const Value& reward : rewards->items)
        drawn += reward["属性"].isAbsent() ? "- " : writeJson(reward["属性"]) + " ";
    EXPECT_EQ(drawn, R"({"baseid":11,"品质":2} - {"baseid":21,"品质":3} {"baseid":12,"品质":4} )");
}
