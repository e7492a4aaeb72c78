/*
 * Claims achievements in their window and checks the link to the player group. The fixture sets
 * progress for two kinds and opens the window. rows() gives the rows as the player sees them, and
 * claim() taps the button of one of them. Rows go away after a claim, so the tests fetch them anew
 * before each use instead of keeping the pointers.
 */
#include "Games/Town/AlertWindow_getGift.h"
#include "Games/Town/Town_achievement.h"
#include "Games/in_town.h"
#include "ui/MyView/BTN_Gpu.h"

class Achievements : public InTown {
protected:
    Achievements()
    {
        enter();
        play(R"(server change {"成就":{"1":{"进度":6,"已领取":{}},"2":{"进度":12,"已领取":{}}}}
                step 3
                tap btn_成就
                step 3)");
    }
    static std::vector<achievement_one*> rows() // Rows from the top.
    {
        std::vector<achievement_one*> found;
        // The filter refuses every row, so the search goes on through all of them and collects
        // them on the way. They are sorted by y because the search order need not be the order on
        // the screen.
        topmost<achievement_one>([&](achievement_one& row) {
            found.push_back(&row);
            return false;
        });
        std::ranges::sort(found, {}, [](achievement_one* row) { return row->y(); });
        return found;
    }
    static std::string first() { return rows().front()->info["等级"].toText().string(); }
    // Searches only inside the given row, because all rows have a button of this name, and taps a
    // point 20 to the right and below its origin.
    void claim(achievement_one* row)
    {
        const BTN_Gpu* button = topmost<BTN_Gpu>([](BTN_Gpu& one) { return one.name == "btn_领取"; }, row);
        const Point place = button->localToGlobal({ 20, 20 });
        play("tap " + std::to_string(place.x) + " " + std::to_string(place.y) + " \n step 3");
    }
};

TEST_F(Achievements, AreClaimedOnceEach)
{
    const std::size_t count = rows().size();
    EXPECT_EQ(first(), "1");
    EXPECT_TRUE(rows()[1]->isComplete);
    EXPECT_FALSE(rows()[2]->isComplete);
    // An answer without a result counts as a failure, and the row has to stay.
    play("server answer 129 {}");
    claim(rows().front());
    EXPECT_EQ(said(), "失败！") << "nobody said that it is done";
    answer(true);
    EXPECT_EQ(rows().size(), count);
    asked("");
    // The record is not changed here, so the window itself has to remember that level 1 is claimed
    // and offer level 2 next.
    play(R"(server answer 129 {"结果": true, "获得奖励": []})"); // The player's record may change later.
    for (const char* level : { "1", "2" }) {
        claim(rows().front());
        EXPECT_NE(asked(R"("等级":)" + std::string(level)), "") << said();
        ASSERT_TRUE(topmost<AlertWindow_getGift>()) << said();
        play("tap btn_ok \n step 10");
    }
    EXPECT_EQ(rows().size(), count - 2);
    claim(rows().front());
    EXPECT_EQ(asked("129"), "") << "it is not complete";
    play("tap btn_exit \n step 3");
    EXPECT_EQ(classOf<achievement_one>().live, 0);
    EXPECT_FALSE(town().city->busy);
}

TEST_F(Achievements, KnowTheWayToTheGroup)
{
    EXPECT_FALSE(Town_achievement::groupLink());
    // These are static and outlive the window, so the missing link has to be checked before they
    // are set.
    Town_achievement::groupNumber = "123";
    Town_achievement::groupPageHost = "chat.example.com";
    // The inner address is the value of one parameter. Its own ?, = and & are written as %3F, %3D
    // and %26, or the outer link would take the inner parameters for its own.
    EXPECT_EQ(Town_achievement::groupLink(),
        "mqqopensdkapi://bizAgent/qm/"
        "qr?url=http%3A%2F%2Fchat.example.com%2Fcgi-bin%2Fqm%2Fqr%3Ffrom%3Dapp%26p%3Dandroid"
        "%26k%3DpWqZtNmRsKbVxYcLdJfHgTeUa3Qo9Mi5");
}
