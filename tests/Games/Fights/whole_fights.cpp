// Fights from a record to their end.

#include "Games/Fights/anybody.h"
#include "Games/Fights/in_the_dark.h"

class WholeFights : public InTheDark { };

TEST_F(WholeFights, EndWhoeverFightsWithWhatever)
{
    int won = 0;
    // The seed decides the fight, and each assertion prints it, so a failure can be played again
    // alone.
    for (int seed = 0; seed < 150; ++seed) {
        const Ref<Fight> fight = anyFight(seed);
        fight->start();
        while (!fight->isOver && fight->rounds < 1000) {
            fight->enterF();
            ASSERT_TRUE(!fight->isWaitingSelect || hp(fight->nowRole) > 0) << seed;
        }
        ASSERT_TRUE(fight->isOver) << seed;
        ASSERT_EQ(fight->isWin, !fight->living(1).empty()) << seed;
        won += fight->isWin;
        fight->destroyF();
    }
    EXPECT_GT(won, 30) << "both sides can win";
    EXPECT_LT(won, 120);
    // Counted after each fight was destroyed: whatever is still alive here was kept by a reference
    // that nobody let go.
    EXPECT_LE(classOf<Fight_Buff>().live, 0);
    EXPECT_LE(classOf<Fight_Role>().live, 0);
    EXPECT_LE(classOf<Fight_Action_SkillDefault>().live, 0);
}
