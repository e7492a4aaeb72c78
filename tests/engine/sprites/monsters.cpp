/*
 * Sends a QMoster to places and checks how it gets there, by walking, leaping, being thrown or
 * following keys. gotoPoint keeps the goal in gp, the labels move the figure by the steps of their
 * frames, and gp is cleared on arrival. A goal can be held back by a running label, a delay or a
 * stopped clip. The last test lets a monster split and checks the copy it adds to the world.
 * Figures from the fixture start at 500,600.
 */
#include "engine/sprites/QMoster.h"
#include "engine/sprites/arena.h"

namespace {

struct Monsters : Arena {
    // Its walking label goes 10 in each frame, its leap 100 in two of four.
    Ref<QMoster> monster(const char* more = "")
    {
        // The text in more is put before the other labels and has to end with a comma. Frames 6 to
        // 9 belong to the leap, and their steps of 60 and 40 do nothing without that label.
        const std::string clip = std::string(R"({"totalFrame":14,"pivotX":0,"frameLabels":{)") + more
            + R"("待机":{"begin":0,"end":2},"移动":{"begin":2,"end":6},"分裂":{"begin":10,"end":12},
            "攻击":{"begin":12,"end":14}},"frameMoveObj":{"2":{"x":10},"3":{"x":10},"4":{"x":10},"5":{"x":10},
            "6":{"x":60},"9":{"x":40}}})";
        const Ref<QMoster> made = sprite<QMoster>(clip.c_str());
        // Goals farther away than this are leapt to by those who can.
        made->checkMaxDist = 300;
        made->gotoAndPlayLabel("待机");
        return made;
    }
    static constexpr const char* leap = R"("大跳":{"begin":6,"end":10},)";
    static std::string at(const Ref<QMoster>& one)
    {
        // Rounding hides the small remainders that the stretched steps leave.
        return Value(std::round(one->x())).toText().string() + "," + Value(std::round(one->y())).toText().string();
    }
};

} // namespace

TEST_F(Monsters, WalkToAPlaceAndStandThere)
{
    const Ref<QMoster> walker = monster();
    walker->gotoPoint({ 433, 570 });
    EXPECT_EQ(walker->gameDirection(), -1);
    EXPECT_EQ(watch(walker, 20), "移动 待机");
    // The way of 67 is no multiple of the 10 in each frame, so the last step must be shortened to
    // end exactly there.
    EXPECT_EQ(at(walker), "433,570");
    EXPECT_TRUE(walker->gp.isAbsent());

    walker->gotoPoint({ 433, 500 }); // It walks on the spot.
    device.step(30);
    EXPECT_EQ(at(walker), "433,500");

    walker->isCheckWorldBorder = true;
    // The goal lies outside the world and can't be reached, so the walk must end at the border
    // instead of going on against it.
    walker->gotoPoint({ -200, 500 }, false);
    device.step(80);
    EXPECT_EQ(walker->currPlayLabel(), "待机") << "a border ends the way";
}

TEST_F(Monsters, WalkOnWhenTheyHaveFallen)
{
    const Ref<QMoster> walker = monster(R"("空中":{"begin":0,"end":2},)");
    walker->gotoPoint({ 700, 600 });
    device.step(2);
    walker->zml->setMovie(0, -12, 1, 0);
    // The goal survives the fall, and the walk is taken up again after the landing.
    EXPECT_EQ(watch(walker, 60), "移动 空中 移动 待机");
    EXPECT_EQ(at(walker), "700,600");
}

TEST_F(Monsters, LeapToWhatIsFarAway)
{
    struct Case {
        const char* labels;
        Point place;
        const char* seen;
    };
    // From 500 the first goal is 290 away and within the 300, the second 350 and beyond. The third
    // monster has no leap and walks the 350.
    for (const auto& [labels, place, seen] : {
             Case{ leap, { 790, 540 }, "移动 待机" },
             Case{ leap, { 850, 540 }, "大跳 待机" }, // Each step is 3.5 times as long.
             Case{ "", { 850, 540 }, "移动 待机" },
         }) {
        const Ref<QMoster> leaper = monster(labels);
        leaper->gotoPoint(place);
        EXPECT_EQ(watch(leaper, 50), seen);
        EXPECT_NEAR(leaper->x(), place.x, 0.1);
        EXPECT_NEAR(leaper->y(), place.y, 0.1);
        // The stretch belongs to one leap. If it stayed, the next walk would overshoot.
        EXPECT_EQ(leaper->moveScale, 1);
        leaper->dispose();
    }
}

TEST_F(Monsters, AreThrownToAPlaceWhereTheirLeapHasNoSteps)
{
    // There is no frameMoveObj here, so the way comes from the throw in frame 2, aimed at the
    // goal. It has to carry him 400 along and 60 across the floor.
    const Ref<QMoster> leaper = sprite<QMoster>(R"({"totalFrame":4,"pivotX":0,"frameLabels":{
        "待机":{"begin":0,"end":2},"大跳":{"begin":2,"end":4}},
        "scriptObj":{"2":{"px":10,"py":-24,"p_o":{"gravity":2.4,"force":0},"ap":true,"ald":true}}})");
    leaper->gotoAndPlayLabel("待机");
    leaper->gotoPoint({ 900, 540 });
    device.step(90);
    EXPECT_EQ(leaper->jumpY(), 0);
    EXPECT_NEAR(leaper->x(), 900, 1);
    EXPECT_NEAR(leaper->y(), 540, 1);
    EXPECT_EQ(leaper->currPlayLabel(), "待机");
}

TEST_F(Monsters, GoWhereTheyAreSentWhenTheyCan)
{
    const Ref<QMoster> walker = monster();
    walker->key_b(true);
    // The split is still running, so the goal waits until it is over and the walk follows at once.
    walker->gotoPoint({ 540, 600 });
    EXPECT_EQ(walker->mosterCurrLabel, "分裂");
    EXPECT_EQ(watch(walker, 3), "分裂 移动") << "it does not stand in between";

    walker->gotoPoint({ 700, 600 }, true, 200);
    walker->gotoPoint({ 460, 600 }, true, 200);
    walker->stop();
    device.step(10);
    // Ten steps are more than the delay of 200, but a stopped clip does not take up the goal.
    EXPECT_FALSE(walker->gp["x"] == 460) << "something holds it";
    walker->play();
    EXPECT_EQ(walker->gp["x"], 460) << "the later place counts";

    walker->attackMoster(nullptr, 100);
    device.step(2);
    // A delay of 100 is not over after two steps but is after five.
    EXPECT_EQ(walker->attackTime, 0);
    device.step(3);
    EXPECT_GT(walker->attackTime, 0);
    // The time is set back to 0, so that the check at the end can tell whether the second call did
    // anything.
    const double last = std::exchange(walker->attackTime, 0);
    walker->gotoPoint({ 300, 600 }, true, 0, true);
    walker->attackMoster();
    EXPECT_EQ(walker->attackTime, 0) << "the player has sent it away, " << last;
}

TEST_F(Monsters, FollowKeysWithinTheFloor)
{
    const Ref<QMoster> walker = monster();
    walker->key_up(true);
    device.step(30);
    // Thirty steps are enough to reach the floor's upper edge, which stops it, and x is unchanged
    // by a walk upwards.
    EXPECT_EQ(at(walker), "500," + Value(world->floor()).toText().string());
    walker->key_up(false);
    walker->key_left(true);
    device.step(4);
    EXPECT_LT(walker->x(), 480);
    walker->key_left(false);
    // The walking label plays to its end after the key is let go.
    EXPECT_EQ(watch(walker, 12), "移动 待机");
}

TEST_F(Monsters, SplitOnceForEachPressOfTheKey)
{
    // One label serves for both 待机 and 移动, and asking for either part of the name must find it.
    // The child called 复制 comes with the fourth entry of the layer, within the split.
    const Value clips = parseJson(R"({"root":{"totalFrame":6,"frameTime":33,"pivotX":0,"frameLabels":{
        "待机和移动":{"begin":0,"end":2},"分裂":{"begin":2,"end":6}},"layers":[[{"frameNum":0},{"frameNum":0},
        {"frameNum":0},{"libName":"egg","mcName":"复制","x":30,"y":0,"frameNum":0}]]},
        "egg":{"totalFrame":1,"frameTime":33,"layers":[]}})");
    const Ref<QMoster> first = make<QMoster>(record({ { "mcObjs", clips } }));
    first->x(500);
    first->group = "slimes";
    world->addMoster(first);
    world->flushDepth();
    first->gotoAndPlayLabel("待机");
    EXPECT_EQ(first->currPlayLabel(), "待机和移动");
    Ref<QMoster> other;
    first->addEventListener(QMoster::EVENT_COPY, [&](const Ref<Event>&, const Ref<QMoster>& copy) { other = copy; });
    first->key_b(true);
    first->key_left(true);
    device.step(40);
    ASSERT_TRUE(other);
    // The 40 steps would hold several passes of the four-frame split, so the held key must count
    // as a single press.
    EXPECT_EQ(world->mosters->length(), 2) << "a key that is held does not go on with it";
    EXPECT_EQ(other->group, "slimes");
    EXPECT_EQ(other->parent(), first->parent());
}
