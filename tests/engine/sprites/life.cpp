/*
 * Covers a figure's hit points, death, rewards, knock-back and hit counter, mostly on a clip of a
 * single frame so that no label interferes. Changes come in through modifyHP, die, fightData and
 * underAttack, and the tests read the fields and events that result. Fading, reddening and the
 * counter run on time and need device steps. Reward tables are put in place as files before
 * fightData draws from them.
 */
#include "engine/server/RoleInfo.h"
#include "engine/sprites/arena.h"
#include "object/random.h"
#include "object/serial.h"

namespace {

struct Life : Arena { };

constexpr const char* still = R"({"totalFrame":1})";

} // namespace

TEST_F(Life, EndsWithTheLastHitPoint)
{
    struct Case {
        double hp, change;
        bool isNoDie;
        double left;
        const char* heard;
    };
    // 20 - 30 gives -10, or 1 with isNoDie. 80 + 50 stops at 100. At 0 nothing can be added any
    // more and no event is sent.
    for (const auto& [hp, change, isNoDie, left, heard] : {
             Case{ 20, -30, true, 1, "eventModifyHp" },
             { 20, -30, false, -10, "eventDie eventModifyHp" },
             { 80, 50, false, 100, "eventModifyHp" },
             { 0, 50, false, 0, "" },
         }) {
        const Ref<QGameSprite> actor = sprite(still);
        std::string all;
        for (const char* event : { QGameSprite::EVENT_DIE, QGameSprite::EVENT_MODIFY_HP })
            actor->addEventListener(event, [&, event] { all += (all.empty() ? "" : " ") + std::string(event); });
        actor->hp = hp;
        actor->isNoDie = isNoDie;
        actor->modifyHP(change);
        EXPECT_EQ(actor->hp, left);
        EXPECT_EQ(all, heard);
        EXPECT_EQ(actor->isDie, left < 0);
        actor->die();
        actor->die();
        // The first and last place of the name are the same when it occurs once, so the further
        // calls of die() add no second event.
        EXPECT_EQ(all.find("eventDie"), all.rfind("eventDie"));
    }
}

TEST_F(Life, OfAStillFigureEndsOnTheFloor)
{
    const Ref<QGameSprite> barrel = sprite(still);
    barrel->jumpY(-100);
    barrel->die();
    device.step(8);
    // After eight steps he is still falling and fully visible, so the fading waits until he is on
    // the floor.
    EXPECT_LT(barrel->jumpY(), 0);
    EXPECT_EQ(barrel->alpha(), 1);
    device.step(60);
    EXPECT_TRUE(barrel->isDispose);
}

TEST_F(Life, LeavesWhatItsTablesSay)
{
    put("res/vmserver/wpdlb/5.jobj", serialize(parseJson(R"([{"pid":"meat","snum":1,"rnum":3}])")));
    // The first entry has no pid and stands for finding nothing. A draw of 0 takes it, and one of
    // 0.9 takes the gem.
    put("res/vmserver/wpdlb/6.jobj", serialize(parseJson(R"([{"snum":3,"rnum":1},{"pid":"gem","num":2,"snum":1}])")));
    put("res/vmserver/wpdlb/7.jobj", serialize(parseJson(R"([{"pid":"sword","snum":1}])")));
    const Ref<QGameSprite> actor = sprite(still);
    Random::always(0.9);
    // Table names may be text, a number or several names joined by a bar. An entry without num
    // counts as 1, as the last value checked shows.
    actor->fightData(parseJson(R"({"rewardpa_g":"5|6|none","rewardpa_1":7,"rewardpa_2":"5"})"));
    EXPECT_EQ(
        writeJson(actor->propArr[0]["pid"]) + writeJson(actor->propArr[1]["num"]) + writeJson(actor->propArr[2]["num"]),
        "\"sword\"21");
    Random::always(0);
    actor->fightData(parseJson(R"({"rewardpa_g":6})"));
    // The new draw replaces the sword and the rest from before, even though it is empty.
    EXPECT_TRUE(actor->propArr.isAbsent()) << "an empty draw";
}

TEST_F(Life, IsThrownBackAndReddens)
{
    const Ref<QGameSprite> actor = sprite(still), attacker = sprite(still);
    attacker->turnLeft();
    actor->underAttack(parseJson(R"({"o":1,"onHit":{"hox":8,"hoy":-5}})"), nullptr, attacker);
    // hox is 8, and its sign follows the way the attacker looks, not the one who is hit.
    EXPECT_EQ(actor->zml->xp, -8);
    EXPECT_EQ(actor->color(), 0xFF0000);
    device.step(10);
    EXPECT_EQ(actor->color(), 0xFFFFFF);
}

TEST_F(Life, CountsHitsForAWhile)
{
    const Ref<QGameSprite> actor = sprite(still), other = sprite(still);
    actor->addAttackHitNum(other, 1);
    device.step(80);
    EXPECT_EQ(actor->addAttackHitNum(other, 2)->get(other).as<List>()->length(), 2);
    device.step(80);
    // The first hit is 160 steps old by now and still counts. After 100 steps without a new one
    // the count falls to 0.
    EXPECT_EQ(actor->attackHitNum, 2) << "the second one began the time anew";
    device.step(20);
    EXPECT_EQ(actor->attackHitNum, 0);
}
