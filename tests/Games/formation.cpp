#include "Games/Formation/Formation_RoleOne.h"
#include "Games/Formation/ViewClass_formation.h"
#include "Games/screens.h"
#include "ui/MyView/MyMC.h"

namespace {

class FormationScreen : public Screens {
protected:
    FormationScreen()
    {
        load({ "SWF_IconHead2" });
        change(R"({"佣兵":{"1":{"id":1,"baseid":859,"昵称":"主","主角":1},"2":{"id":2,"baseid":811,"昵称":"乙"},
            "3":{"id":3,"baseid":821,"昵称":"丙"}},"阵型":{"1":{"2":{"佣兵":2},"8":{"佣兵":1}}}})");
    }
    void enter()
    {
        make<ViewClass_formation>(
            [this](const Value& result) { isClosed = result.isAbsent() && !result.isUndefined(); });
        ASSERT_TRUE(
            waitFor([] { return topmost<RoleListModel>() && find<MyMC>(seat(2), "") && find<MyMC>(seat(8), ""); }));
        device.step(3);
        asked("");
    }
    static Formation_RoleOne& seat(int number)
    {
        return *find<Formation_RoleOne>(*topmost<Formation_LayerRoles>(), "role" + Value(number).toText());
    }
    static Point placeOf(int number, double dx = 0, double dy = -40) // A place on the stage, as seen from the seat.
    {
        return seat(number).localToGlobal({ dx, dy });
    }
    // What is sent when a finger goes from one place to another.
    std::string drag(const Point& from, const Point& to)
    {
        const auto write = [](const Point& place) { return std::to_string(place.x) + "," + std::to_string(place.y); };
        play("drag " + write(from) + " " + write(to) + " 12 \n step 3");
        return sent();
    }
    std::string tap(const std::string& name)
    {
        play("tap " + name + " \n step 3");
        return sent();
    }
    std::string sent()
    {
        const std::string line = asked("107 {");
        return line.empty() ? "" : line.substr(line.find('{'), line.find('\n') - line.find('{'));
    }

    bool isClosed = false;
};

} // namespace

TEST_F(FormationScreen, SeatsHeroesThatAreTapped)
{
    enter();
    play("server answer 107 {\"结果\":true}");
    EXPECT_EQ(tap("丙"), "") << "no seat is selected";
    EXPECT_EQ(tap("btn_5"), "");
    EXPECT_EQ(tap("丙"), R"({"1":{"5":{"佣兵":3}}})");
    EXPECT_EQ(tap("btn_品质"), "") << "sorting is no wish";
    tap("btn_2");
    play("server answer 107 {\"结果\":true}");
    EXPECT_EQ(tap("丙"), R"({"1":{"2":{"佣兵":3}}})");
    play("server answer 107 {\"结果\":true}");
    EXPECT_EQ(tap("主"), R"({"1":{"2":{"佣兵":1},"8":{"佣兵":2}}})") << "they change places";
    play("server answer 107 {\"结果\":false,\"失败原因\":\"人数已满！\"}");
    EXPECT_EQ(tap("btn_remove"), R"({"1":{"2":{"佣兵":-1}}})");
    play("key 16777238 \n step 3");
    EXPECT_EQ(said(), "人数已满！") << "the back key leaves nothing that lies below a message";
    answer(true);
    ASSERT_TRUE(topmost<ViewClass_formation>());

    tap("btn_8");
    EXPECT_EQ(tap("丙"), "") << "nobody else could walk through a dungeon";
    EXPECT_FALSE(find<DisplayObject>(*topmost<ViewClass_formation>(), "btn_remove")->visible());
    play("key 16777238 \n step 3");
    EXPECT_TRUE(isClosed);
}

TEST_F(FormationScreen, FollowsTheFingerOnEveryScreen)
{
    for (const char* size : { "1136x640", "1024x768", "2340x1080" }) {
        SCOPED_TRACE(size);
        play(std::string("device size ") + size + "\n step 3");
        enter();
        // A hero held at the head is dropped where his feet are.
        play("server answer 107 {\"结果\":true}");
        EXPECT_EQ(drag(placeOf(2, 0, -80), placeOf(5, 70, -80)), R"({"1":{"5":{"佣兵":2}}})");
        play("server answer 107 {\"结果\":true}");
        EXPECT_EQ(drag(placeOf(2, 0, -80), placeOf(8, -70, -40)), R"({"1":{"8":{"佣兵":2},"2":{"佣兵":1}}})");
        play("server answer 107 {\"结果\":true}");
        EXPECT_EQ(drag(placeOf(2), placeOf(2, 0, 100)), R"({"1":{"2":{"佣兵":-1}}})");
        play("server answer 107 {\"结果\":true}");
        EXPECT_EQ(tap("丙"), R"({"1":{"2":{"佣兵":3}}})") << "he takes the seat that has become free";
        EXPECT_EQ(drag(placeOf(2), placeOf(2, 20, -30)), "") << "that is no way to go";
        EXPECT_EQ(drag(placeOf(8), placeOf(8, 0, 100)), "") << "the main hero stays";

        play("server answer 107 {\"结果\":true}");
        const Ref<RoleListModel> heroes = topmost<RoleListModel>();
        const Ref<DisplayObject> row = heroes->Arr_roles->at(2).as<DisplayObject>();
        EXPECT_EQ(drag(row->localToGlobal({ 60, 40 }), placeOf(4)), R"({"1":{"4":{"佣兵":3}}})");
        play("tap btn_exit \n step 3");
    }
}

TEST_F(FormationScreen, LetsASwipeMoveNobodyWhomItDoesNotTouch)
{
    enter();
    play("server answer 107 {\"结果\":true}");
    tap("btn_5");
    EXPECT_EQ(tap("丙"), R"({"1":{"5":{"佣兵":3}}})");
    change(R"({"阵型":{"1":{"2":{"佣兵":2},"5":{"佣兵":3},"8":{"佣兵":1}}}})");
    topmost<Formation_LayerRoles>()->on刷新F();
    ASSERT_TRUE(waitFor([] { return find<MyMC>(seat(5), ""); }));
    EXPECT_EQ(drag({ 1000, 200 }, { 1000, 300 }), "");

    // The server takes away whom a finger holds, and seats another one there.
    const Point hold = placeOf(5), way = placeOf(5, 80, -40);
    play("press " + std::to_string(hold.x) + " " + std::to_string(hold.y) + " \n step \n move " + std::to_string(way.x)
        + " " + std::to_string(way.y) + " \n step");
    change(R"({"阵型":{"1":{"2":{"佣兵":3},"5":{"佣兵":2},"8":{"佣兵":1}}}})");
    topmost<Formation_LayerRoles>()->on刷新F();
    play("release " + std::to_string(way.x) + " " + std::to_string(way.y) + " \n step 3");
    EXPECT_EQ(sent(), "");
    EXPECT_EQ(find<MyMC>(seat(5), "")->parent()->x(), 0) << "he stands on his seat";
}

TEST_F(FormationScreen, LeavesNothingBehind)
{
    expectNothingLeft([&] {
        enter();
        play("step 10 \n tap btn_5 \n step 3 \n tap btn_exit");
    });
}
