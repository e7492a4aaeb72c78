#include "Games/Models/views/GuideModel.h"
#include "Games/Training/Training_smash.h"
#include "Games/Training/Training_star_lvup.h"
#include "Games/Training/ViewClass_Training.h"
#include "Games/screens.h"
#include "StaticDatas/tables.h"
#include "ui/MyView/ImageNum.h"
#include "ui/Tools/AlertSmall.h"

namespace {

class Training : public Screens {
protected:
    Training()
    {
        load({ "SWF_IconHead2" });
        tables::replace("SData_RolePiece", parseJson(R"({"碎片baseid":601,"碎片金币消耗比":29.5,
            "所需碎片":{"2":{"1":{"碎片数量":5,"描述":"生命提高"}}}})"));
        tables::replace("SData_Trait", parseJson(R"({"7":{"名称":"勇敢"},"8":{"名称":"机敏"}})"));
        change(R"({"佣兵":{"1":{"id":1,"baseid":859,"昵称":"主","主角":1,"等级":9},
            "2":{"id":2,"baseid":811,"昵称":"乙","等级":5,"品质":2,"星级":1,"属性":{"hp":100,"物攻":10}},
            "3":{"id":3,"baseid":821,"昵称":"丙","等级":4}},"新手指引进度":{"训练":1},
            "修改背包":{"1":{"类型":"道具","内容":{"id":1,"baseid":601,"数量":3}},
                "5":{"类型":"道具","内容":{"id":2,"baseid":601,"数量":4}}}})");
    }
    void enter()
    {
        make<ViewClass_Training>(record({ { "fun", Function([this] { isClosed = true; }) } }));
        ASSERT_TRUE(waitFor([] { return topmost<RoleListModel>() != nullptr; }));
        device.step(3);
        asked("");
    }

    bool isClosed = false;
};

} // namespace

TEST_F(Training, GivesAStarAndAChoiceOfTraits)
{
    enter();
    EXPECT_EQ(find<ImageNum>(*topmost<ViewClass_Training>(), "num_魔晶")->NowStr, "7") << "in two stacks";
    play("tap 乙 \n step 3");
    EXPECT_EQ(text(*topmost<ViewClass_Training>(), "tx_升星消耗魔晶") + " "
            + text(*topmost<ViewClass_Training>(), "tx_升星消耗金币"),
        "5 147");

    tables::replace("SData_RolePiece", parseJson(R"({"碎片baseid":601,"碎片金币消耗比":100,
        "所需碎片":{"2":{"1":{"碎片数量":5,"描述":"生命提高"}}}})"));
    play("tap btn_升星 \n step 2");
    EXPECT_EQ(asked("116 "), "") << "he has not seen this price";
    EXPECT_EQ(text(*topmost<ViewClass_Training>(), "tx_升星消耗金币"), "500");

    play("server answer 116 {\"结果\":true,\"获得特质\":[7,8]}");
    play(R"(step 80
        tap btn_升星
        server push 101 {"佣兵":{"2":{"id":2,"星级":2,"属性":{"hp":120,"物攻":12}}}}
        step 2)");
    EXPECT_NE(asked("116 ").find(R"({"操作":"升星","佣兵id":2})"), std::string::npos);
    play("tap btn_exit \n step 2");
    EXPECT_FALSE(isClosed) << "the light still falls";
    ASSERT_TRUE(waitFor([] { return topmost<Training_star_lvup>() != nullptr; }));
    const Ref<Training_star_lvup> window = topmost<Training_star_lvup>();
    EXPECT_EQ(text(*window, "tx_name1") + text(*window, "tx_name2"), "勇敢机敏");

    play("tap btn_1 \n step 2 \n tap btn_保留 \n step 3"); // Taken away again.
    EXPECT_EQ(said(), "还未选择特质，确认要离开吗？");
    answer(false);
    play("tap btn_获得 \n tap btn_2 \n step 2 \n tap btn_获得 \n step 2 \n tap btn_1 \n step 2");
    play("server answer 116 {\"结果\":true} \n tap btn_保留 \n step 3");
    EXPECT_NE(asked("116 ").find(R"({"操作":"特质","保留":true,"佣兵id":2,"特质id":8})"), std::string::npos)
        << "the choice was free again, or it could not be made any more";
    EXPECT_TRUE(window->isRetired());
    play("tap btn_exit \n step 2");
    EXPECT_TRUE(isClosed);
}

TEST_F(Training, TakesOnlyThoseApartWhomThePlayerChose)
{
    enter();
    play("tap 乙 \n step 2 \n tap btn_分栏分解 \n step 3 \n tap btn_品质 \n step 3");
    const auto chosen = [] {
        std::string names;
        for (const Value& slot : *topmost<Training_smash>()->Arr_one)
            names += slot["Tar"] ? slot["Tar"]["Name"].text().string() : "";
        return names;
    };
    EXPECT_EQ(chosen(), "") << "he was chosen for a star";
    play("tap 主 \n step 2");
    EXPECT_TRUE(AlertSmall::NowMC);
    play("tap 丙 \n tap 乙 \n step 2");
    EXPECT_EQ(chosen(), "丙乙");
    EXPECT_NE(find<ImageNum>(*topmost<Training_smash>(), "num_lv")->NowStr, "") << "a slot shows its hero's level";
    const Value first = topmost<Training_smash>()->Arr_one->at(0);
    first.call("Fun", { first });
    EXPECT_EQ(chosen(), "乙");
    change(R"({"阵型":{"1":{"4":{"佣兵":2}}}})");
    play("step 80 \n tap btn_分解 \n step 3");
    EXPECT_NE(said().find("乙还在出征队伍里"), std::string::npos) << said();
    answer(false);
    EXPECT_EQ(asked("116 "), "");
    change(R"({"阵型":{"1":{"4":{"佣兵":-1}}}})");
    play(R"(step 80
        server answer 116 {"结果":true,"获得碎片":12}
        tap btn_分解
        step 3)");
    EXPECT_NE(asked("116 ").find(R"({"操作":"分解","佣兵id":[2]})"), std::string::npos);
    EXPECT_EQ(said().find("分解成功！获得:"), 0u) << said();
    answer(true);
    EXPECT_EQ(chosen(), "");
}

TEST_F(Training, BeginsWithALessonAndLeavesNothingBehind)
{
    change(R"({"新手指引进度":{}})");
    enter();
    ASSERT_TRUE(waitFor([] { return findNode("btn_知道了") != nullptr; }));
    EXPECT_TRUE(topmost<ViewClass_Training>()->busy());
    play("server answer 120 {\"结果\":true} \n tap btn_知道了 \n step 3");
    EXPECT_FALSE(topmost<ViewClass_Training>()->busy() || GuideModel::instance);
    play("tap btn_exit \n step 2");
    change(R"({"新手指引进度":{"训练":1}})");
    expectNothingLeft([&] {
        enter();
        play("tap 乙 \n step 2 \n tap btn_分栏分解 \n step 3 \n tap 丙 \n step 3 \n tap btn_exit");
    });
}
