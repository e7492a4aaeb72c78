#include "Games/Models/views/things/PackageModel.h"
#include "Games/Town/InfoWindow_RoleGem.h"
#include "Games/Town/Town_GemView.h"
#include "Games/in_town.h"
#include "object/json.h"

class RuneBoard : public InTown {
protected:
    static constexpr int red = 501;

    RuneBoard()
    {
        enter("1105"); // Nobody has gems yet.
        set("探索值", 9);
        give(red, 3);
        tapBar("btn_符文");
        EXPECT_TRUE(waitFor([] { return topmost<InfoWindow_RoleGem>() && !topmost<Town_GemView>()->busy(); }));
    }
    void drop(const Point& place) // The red gem, on the board
    {
        PackageModel& bag = *topmost<PackageModel>();
        int index = 0;
        while (!bag.cell(index)->obj || Value(bag.cell(index)->obj)["baseID"] != red)
            ++index;
        bag.FunDrag(index, topmost<InfoWindow_RoleGem>()->sprBack()->localToGlobal(place));
        device.step(3);
    }
    static std::string gems() { return writeJson(topmost<InfoWindow_RoleGem>()->nowRole->DicGem); }
};

TEST_F(RuneBoard, TakesGemsWhereTheyAreDropped)
{
    EXPECT_TRUE(topmost<InfoWindow_RoleGem>()->nowRole->isMainRole);
    drop({ 656, 150 }); // The first socket at the right
    EXPECT_EQ(topmost<InfoWindow_RoleGem>()->nowRole->DicGem[3][0].integer(), red) << gems() << said();
    drop({ 425, 275 }); // The middle: beside its like
    EXPECT_EQ(topmost<InfoWindow_RoleGem>()->nowRole->DicGem[3][1].integer(), red) << gems() << said();
    asked("");
    drop({ 900, 500 });
    EXPECT_EQ(asked("113"), "");
    play("tap 75 500 \n step 5");
    EXPECT_FALSE(town().busy()) << "the letters of the town lie behind a wall";
    play("tap btn_exit \n step 3");
    EXPECT_FALSE(topmost<Town_GemView>());
    EXPECT_EQ(classOf<Town_GemView>().live, 0);
}
