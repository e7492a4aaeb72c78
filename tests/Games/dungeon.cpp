// The dungeon, from the first step to the town.

#include "Games/dungeon.h"

TEST_F(Dungeon, ThePartyWalksToATappedSquareAndAlongWalls)
{
    enter(1101);
    EXPECT_EQ(place(), "4:8");
    tap({ 4, 5 });
    device.step(1);
    EXPECT_EQ(party().isMoving, MAP_Role::Steps) << "it starts on the frame of the tap";
    ASSERT_TRUE(waitFor([&] { return stands(); }));
    EXPECT_EQ(place(), "4:5");
}
