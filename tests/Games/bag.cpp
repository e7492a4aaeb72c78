/*
 * Plays a bag as a player would, with taps and drags on its cells and buttons, while the server's
 * messages change what lies in it. What the bag reports through its callbacks gathers in `heard`,
 * and told() hands it over and empties it; asked() likewise uses up the requests it returns, so
 * each check sees only what is new. Selling and throwing away are modes that begin with a call,
 * collect a choice by taps and end with a button, and the server may move things in between.
 */
#include "Games/Models/views/things/PackageModel.h"

#include "Games/things.h"
#include "ui/Tools/AlertSmall.h"

class Bag : public Things {
protected:
    Bag() { open("背包"); }

    void open(const char* layout)
    {
        bag = make<PackageModel>(page->getSprite(layout));
        bag->FunSelect = [this](int index) { heard += "cell" + std::to_string(index) + " "; };
        bag->FunUI = [this](const Text& name) { heard += name.string() + " "; };
    }
    void tap(const std::string& path) { play("tap " + path + "\nstep 2"); }
    void tapCell(int index)
    {
        // The local point 40, 40 lies inside the cell; it is turned into a place on the stage
        // because taps are given in those coordinates.
        const Point middle = bag->cell(index)->localToGlobal({ 40, 40 });
        play("tap " + std::to_string(middle.x) + " " + std::to_string(middle.y) + "\nstep 2");
    }
    static std::string price() { return Value(findNode("背包出售/num_出售价格_颜色ffb949"))["NowStr"].text().string(); }
    std::string told() { return std::exchange(heard, ""); }
    // Clears the notice after reading it, so that the next call gives "" unless a new one has come
    // up.
    std::string notice()
    {
        if (!AlertSmall::NowMC)
            return "";
        device.step(10); // It opens.
        const std::string said = text("t1");
        AlertSmall::clearAllF();
        return said;
    }

    // 5 potions of 10, a sword of 30, one that a hero wears, and stones.
    const std::string things = R"({"1":{"类型":"道具","内容":{"id":1,"baseid":201,"数量":5}},
        "2":{"类型":"武器","内容":{"id":2,"baseid":1,"品质":1,"售价":30}},
        "3":{"类型":"武器","内容":{"id":3,"baseid":1,"品质":1,"售价":40,"rid":1}},
        "21":{"类型":"素材","内容":{"id":4,"baseid":1,"数量":9}}})";
    Ref<PackageModel> bag;
    std::string heard;
};

TEST_F(Bag, TurnsPagesAndOffersLockedOnes)
{
    put(things);
    tapCell(1);
    bag->nowPo = 1;
    // Cells are counted from 0, positions in the bag from 1.
    EXPECT_EQ(bag->getNowPo(), 2);
    tapCell(5);
    tap("SBtn_分页/btn_3");
    // Nothing was heard of cell 5, which is empty, and the locked page 3 offered its purchase
    // instead of opening.
    EXPECT_EQ(told(), "cell1 btn_升级 ");
    EXPECT_EQ(bag->nowPage, 0);
    tap("SBtn_分页/btn_2");
    // Turning the page drops the choice. A page holds 20 cells, so its first one is position 21.
    EXPECT_EQ(bag->getNowPo(), -1);
    EXPECT_EQ(bag->cell(0)->poInPackage, 21);
    EXPECT_TRUE(bag->cell(0)->obj && !bag->cell(1)->obj);
    change(
        R"({"修改背包":{"页数":3,"22":{"类型":"道具","内容":{"id":9,"baseid":201,"数量":1}},"41":{"类型":"道具","内容":{}}}})");
    EXPECT_TRUE(bag->cell(1)->obj);
    tap("SBtn_分页/btn_3");
    EXPECT_EQ(bag->nowPage, 2);
    change(R"({"背包":{"页数":1,"容量":20,"详情":{}}})");
    EXPECT_FALSE(bag->cell(0)->obj) << "all is new after a login";
}

TEST_F(Bag, SellsWhatWasChosenWhateverMovesMeanwhile)
{
    put(things);
    bag->onCanSoldF();
    play(R"(server answer 104 {"结果": true})");
    tap("背包出售/btn_出售");
    // Entering the mode takes back the selection, told as -1.
    EXPECT_EQ(told(), "cell-1 ");
    const int potions = static_cast<int>(PackageChoice::priceOf(bag->cell(0)->obj));
    EXPECT_GT(potions, 0);
    put(R"({"4":{"类型":"素材","内容":{"id":8,"baseid":1,"数量":9}}})");
    for (const auto& [cell, reason] :
        { std::pair(0, ""), { 1, "" }, { 2, "正在装备的物品不能出售！" }, { 3, "这件物品不能出售！" }, { 9, "" } }) {
        tapCell(cell);
        EXPECT_EQ(notice(), reason) << cell;
    }
    EXPECT_EQ(price(), std::to_string(potions + 30)) << "what is worn can't be chosen";
    EXPECT_FALSE(topmost<PackageChoice>()->has(4)) << "nobody buys a keepsake";
    // A choice is tied to the thing and not just to its place: position 1 now holds id 7, so it
    // falls out and its 9000 do not count, while id 2 was only sent again and stays.
    put(R"({"1":{"类型":"武器","内容":{"id":7,"baseid":1,"售价":9000}},"2":{"类型":"武器","内容":{"id":2,"baseid":1,"售价":30}}})");
    EXPECT_EQ(price(), "30") << "another thing lies where the potions were";
    // The choice must outlast the cells being filled anew.
    tap("SBtn_分页/btn_2");
    tap("SBtn_分页/btn_1");
    EXPECT_EQ(price(), "30");
    asked("");
    tap("背包出售/btn_出售完成");
    EXPECT_EQ(asked("104"), "104 {\"操作\":\"出售\",\"位置\":[2]}\n");
    // The price is gone with the mode.
    EXPECT_EQ(price(), "");
    tap("背包出售/btn_出售");
    // The second tap takes back the first, and an empty choice sends no request.
    tapCell(1);
    tapCell(1);
    tap("背包出售/btn_出售完成");
    EXPECT_EQ(asked("104"), "") << "nothing was left to sell";
}

TEST_F(Bag, AsksBeforeThingsAreThrownAway)
{
    put(things);
    bag->onCanThrow();
    play(R"(server answer 104 {"结果": true})");
    tap("背包丢弃/btn_丢弃");
    tapCell(1);
    tapCell(2);
    EXPECT_EQ(notice(), "正在装备的物品不能丢弃！");
    asked("");
    for (const auto& [isYes, request] : { std::pair(false, ""), { true, "104 {\"操作\":\"丢弃\",\"位置\":[2]}\n" } }) {
        // This cell is worn, so the tap adds nothing to the choice but puts up a notice, which has
        // to be gone before the question appears.
        tapCell(2);
        tap("背包丢弃/btn_丢弃完成");
        EXPECT_EQ(notice(), "") << "the answers can be read";
        answer(isYes);
        EXPECT_EQ(asked("104"), request) << "who said no has his choice still";
    }
}

TEST_F(Bag, SortsAndGrowsByItself)
{
    SData_Shop::getInstance()->Dic = parseJson(R"({"背包解锁":{"背包":{"2":{"货币":"金币","价格":2000}}}})");
    // With nobody to tell of a button, the bag asks and sends by itself.
    bag->FunUI = nullptr;
    play(R"(server answer 104 {"结果": true})");
    play("tap btn_整理 \n step 3");
    EXPECT_EQ(asked("104 "), "104 {\"操作\":\"整理\"}\n");
    // Refusing comes first, to show that the question alone buys nothing.
    for (const bool isWanted : { false, true }) {
        play("tap btn_升级 \n step 3");
        EXPECT_EQ(said(), "是否要对背包进行升级？\n消耗金币x2000");
        play(R"(server answer 104 {"结果": true})");
        answer(isWanted);
        EXPECT_EQ(asked("104 "), isWanted ? "104 {\"操作\":\"解锁\"}\n" : "");
    }
    change(R"({"修改背包":{"页数":3}})");
    play("tap btn_升级 \n step 3");
    EXPECT_EQ(said(), "") << "there is no other page to buy";
}

TEST_F(Bag, LetsThingsBeDraggedOut)
{
    put(things);
    // The callback gets the index of the cell and the place of the drop, here x = 700.
    bag->FunDrag = [this](int index, const Point& place) {
        heard += "drag" + std::to_string(index) + "@" + std::to_string(static_cast<int>(place.x)) + " ";
    };
    bag->addDrag();
    const Point from = bag->cell(0)->localToGlobal({ 40, 40 });
    const auto drag = [&] {
        play("drag " + std::to_string(static_cast<int>(from.x)) + "," + std::to_string(static_cast<int>(from.y))
            + " 700,500 6 \n step 2");
        return told();
    };
    EXPECT_EQ(drag(), "drag0@700 ");
    // Pausing must only suspend the dragging; once resumed, the same gesture would work again, so
    // the silence below is due to the empty cell.
    bag->onPauseDrag(true);
    EXPECT_EQ(drag(), "");
    bag->onPauseDrag(false);
    put(R"({"1":"删除"})");
    EXPECT_EQ(drag(), "") << "the cell is empty";
}
