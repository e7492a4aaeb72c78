// All about a hero, and the lists of skills.

#include "Games/Models/views/heroes/InfoWindow_Role.h"
#include "Games/Models/views/heroes/InfoWindow_Skill.h"
#include "Games/Models/views/heroes/InfoWindow_Trait.h"
#include "Games/Models/views/heroes/SkillListModel.h"
#include "Games/screens.h"
#include "StaticDatas/tables.h"
#include "ui/MyView/ImageNum.h"
#include "ui/MyView/MyMC.h"
#include "ui/MyView/MyTextfield.h"

namespace {

// Two heroes in one party, one rich in detail and one nearly empty, so that windows can be checked
// both for what they show and for what they clear when the hero changes.
class HeroWindow : public Screens {
protected:
    HeroWindow()
    {
        load({ "SWF_IconSkill", "SWF_IconHead" });
        tables::replace("SData_Trait",
            parseJson(R"({"12":{"名称":"勇敢","类型":"正面","描述":"物攻+5%"},"105":{"名称":"机敏","类型":"正面"},
                "7":{"名称":"胆小"}})"));
        // The formation has hero 4 in place 2 and hero 3 in place 5, which makes 无名 the first
        // member of the party and 布鲁诺 the second.
        change(R"({"佣兵":{
            "3":{"id":3,"baseid":811,"昵称":"布鲁诺","职业":"狂战士","等级":4,"品质":2,"当前经验":30,"所需经验":120,
                "属性":{"hp":900.8,"物攻":120.7,"闪避":12.7},"拥有技能":{"1001":1,"1002":3,"1003":0},
                "装备技能":[1002],"特质":{"正面":{"12":{"之前":0},"105":{"之前":12}},"负面":{"7":{}}}},
            "4":{"id":4,"baseid":811,"昵称":"无名","等级":1,"属性":{"hp":10},"拥有技能":{"1001":0}}},
            "阵型":{"1":{"2":{"佣兵":4},"5":{"佣兵":3}}}})");
        hero = player->getRoleModelByNetID(3);
    }

    // Gives "?" when there is no such number, which keeps a missing number apart from an empty
    // one.
    static std::string number(const Container& in, const char* name)
    {
        const auto* shown = find<ImageNum>(in, name);
        return shown ? shown->NowStr.string() : "?";
    }
    // Counts the objects of a type at any depth below the container, which is not counted itself.
    // A match is searched for further matches, too.
    template <class T>
    static int count(const Container& in)
    {
        int found = 0;
        for (const Ref<DisplayObject>& child : in.children()) {
            found += dynamic_cast<const T*>(child.get()) != nullptr;
            if (const auto* container = dynamic_cast<const Container*>(child.get()))
                found += count<T>(*container);
        }
        return found;
    }

    Ref<RoleModel> hero;
};

} // namespace

TEST_F(HeroWindow, TellsWhatAHeroIsWorth)
{
    const Ref<InfoWindow_Role> window = make<InfoWindow_Role>(nullptr, hero);
    // The figure appears only after its library has loaded, so it has to be waited for.
    ASSERT_TRUE(waitFor([&] { return count<MyMC>(*window) == 1; })) << "no figure";
    EXPECT_EQ(text(*window, "tx_name") + text(*window, "tx_lv"), "布鲁诺Lv4  狂战士");
    // The numbers stand without a gap: 30/120, 900/900, 120, 12% and 0. Fractions are cut, and 速度,
    // which the hero does not have, shows as 0.
    EXPECT_EQ(number(*window, "num_Exp") + number(*window, "num_hp") + number(*window, "num_物攻")
            + number(*window, "num_闪避") + number(*window, "num_速度"),
        "30/120900/90012012%0");

    // The open window follows the change by itself. The record leaves out the job, and so it
    // stays.
    change(R"({"佣兵":{"3":{"id":3,"等级":5,"属性":{"hp":500,"物攻":200}},"4":{"id":4,"等级":2}}})");
    EXPECT_EQ(
        text(*window, "tx_lv") + number(*window, "num_hp") + number(*window, "num_物攻"), "Lv5  狂战士500/500200");

    play("tap btn_特质 \n step 3");
    // 机敏 with id 105 comes before 勇敢 with 12, and the third place is empty.
    EXPECT_EQ(
        text(*window, "tx_正面1") + text(*window, "tx_正面2") + text(*window, "tx_正面3") + text(*window, "tx_负面1"),
        "机敏勇敢胆小");
    // The button is offered where a trait replaced another: 机敏 has 12 under 之前, 勇敢 has 0.
    EXPECT_TRUE(findNode("btn_正面替换1")->visible());
    EXPECT_FALSE(findNode("btn_正面替换2")->visible());
    play("tap btn_特质正面2 \n step 3");
    ASSERT_TRUE(topmost<InfoWindow_Trait>());
    EXPECT_EQ(text(*topmost<InfoWindow_Trait>(), "tx_介绍"), "物攻+5%");
    play("tap 300 560 \n tap 300 560 \n step 4");
    EXPECT_FALSE(topmost<InfoWindow_Trait>());

    // Hero 4 has neither job nor traits, so nothing of hero 3 may be left in those texts.
    window->onWantShowRole(player->getRoleModelByNetID(4));
    EXPECT_EQ(text(*window, "tx_lv") + text(*window, "tx_正面1"), "Lv2");
    EXPECT_EQ(count<MyMC>(*window), 1) << "his library is there already";
    // Without a hero the window stays open but shows no texts, numbers or figure.
    window->onWantShowRole(nullptr);
    EXPECT_EQ(text(*window, "tx_name") + number(*window, "num_Exp"), "");
    EXPECT_EQ(count<MyMC>(*window), 0);
    window->destroyF();
}

TEST_F(HeroWindow, LiesInAScreenAndHandsTheTapsOn)
{
    std::string heard;
    const Ref<SwfSprite> place = show("SWF_Default", "spr_Icon金币"); // A sprite with a single child.
    // Given a place, the window is part of a screen and hides its own exit. Taps on buttons go to
    // the first function, taps on equipment to the second.
    const Ref<InfoWindow_Role> window = make<InfoWindow_Role>(
        place, hero, [&](const Text& name) { heard += name.string() + " "; },
        [&](const Value& piece) { heard += piece.isAbsent() ? "nothing " : "piece "; });
    EXPECT_FALSE(findNode("btn_exit")->visible());
    window->set_CanControll(true);
    window->canChangeShowTeamRoles([&](const Ref<RoleModel>& one) { heard += one->Name.string() + " "; });
    // The party has two members, so the third cell is hidden.
    EXPECT_FALSE(findNode("队伍成员3")->parent()->visible());
    change(R"({"佣兵":{"3":{"id":3,"等级":5}}})");
    // The cells of the party follow changes as well, not just the hero who is shown.
    EXPECT_EQ(Value(findNode("队伍成员2/num_角色等级/#1"))["NowStr"], "5");
    // The hero wears no armor, and the tap on that place still reports, with an absent piece.
    play("tap btn_解雇 \n tap e_arm2 \n tap 队伍成员1 \n step 2");
    EXPECT_EQ(heard, "btn_解雇 nothing 无名 ");
    // While the window is busy, neither buttons nor places may pass a tap on, so the text stays
    // the same.
    window->busy(true);
    play("tap btn_最优 \n tap e_arm2 \n step 2");
    EXPECT_EQ(heard, "btn_解雇 nothing 无名 ");
}

TEST_F(HeroWindow, ShowsAMonsterWithoutAPartyAndWithoutExperience)
{
    // A monster belongs to no player: its hp is both current value and maximum, and the cells for
    // party members are not there at all.
    const Ref<RoleModel> monster = make<RoleModel>();
    monster->initRoleInfo(parseJson(R"({"baseid":1003,"昵称":"骷髅士兵","属性":{"hp":50}})"));
    const Ref<InfoWindow_Role> window = make<InfoWindow_Role>(nullptr, monster);
    EXPECT_EQ(number(*window, "num_hp"), "50/50");
    EXPECT_FALSE(findNode("队伍成员1"));
}

TEST_F(HeroWindow, ListsSkillsInCellsOfTheLayoutOrInAList)
{
    change(R"({"佣兵":{"3":{"id":3,"拥有技能":{"1001":1,"1002":3,"1010":1,"1003":0}}}})");
    int told = 0;
    // Writes one word for each cell, with a dash where it has no skill.
    const auto ids = [](const SkillListModel& skills) {
        std::string all;
        for (const Ref<SkillIconModel>& cell : skills.cells())
            all += cell->skill ? Value(cell->skill->SID).toText().string() + " " : "- ";
        return all;
    };
    // With true the list makes a cell for each skill, including 1003 at level 0. With false,
    // below, it fills the four cells of the layout with learned skills and leaves the rest empty.
    const Ref<SkillListModel> all = make<SkillListModel>(show("SWF_Default", "spr_heroSkills"), true, [&] { ++told; });
    all->onShowRole(hero);
    EXPECT_EQ(ids(*all), "1001 1002 1003 1010 ");
    EXPECT_EQ(told, 1);
    all->onClickOneF(1);
    EXPECT_EQ(all->nowSkillModel->Lv, 3);
    // A busy list ignores the click, so index 1 stays selected.
    all->busy(true);
    all->onClickOneF(2);
    EXPECT_EQ(all->nowSkill, 1);

    const Ref<SkillListModel> fixed = make<SkillListModel>(show("SWF_Default", "spr_skillCells"), false, nullptr);
    fixed->onShowRole(hero);
    EXPECT_EQ(ids(*fixed), "1001 1002 1010 - ");
    const auto marks = [&] { return count<SwfImage>(*fixed); };
    // The mark of an equipped skill is an image among others, so the test compares totals: with
    // nothing equipped, the one mark of 1002 is gone.
    const int withMark = marks();
    hero->Arr_SkillEquip = list();
    fixed->onShowRole(hero);
    EXPECT_EQ(marks(), withMark - 1);
    // His only skill has level 0, and the cells must not keep those of the hero before.
    fixed->onShowRole(player->getRoleModelByNetID(4));
    EXPECT_EQ(ids(*fixed), "- - - - ");

    // Without an order in the table 1001 comes before 201; a list in SData_Other takes precedence
    // over that.
    EXPECT_EQ(SkillListModel::sorted({ 201, 1001 }), (std::vector{ 1001, 201 }));
    tables::replace("SData_Other", parseJson(R"({"技能排序":[30,10]})"));
    EXPECT_EQ(SkillListModel::sorted({ 10, 30 }), (std::vector{ 30, 10 }));
    EXPECT_EQ(SkillListModel::sorted({ 10, 20, 30 }).size(), 3u); // No order fits all three.
}

TEST_F(HeroWindow, ExplainsEachLevelOfASkill)
{
    // Opens the window for one skill and sums it up: its two texts, and how many of its lines have
    // the color of the current level.
    const auto shown = [&](int id, int level) {
        const Ref<InfoWindow_Skill> window = make<InfoWindow_Skill>(make<SkillModel>(id, level));
        int colored = 0, lines = 0;
        // A lambda cannot call itself by an auto name, hence the std::function.
        const std::function<void(const Container&)> visit = [&](const Container& in) {
            for (const Ref<DisplayObject>& child : in.children())
                if (child->name == "tx_line")
                    (child->color() == 0xFF3300 ? colored : lines) += 1;
                else if (const auto* container = dynamic_cast<const Container*>(child.get()))
                    visit(*container);
        };
        visit(*window);
        const std::string texts = text(*window, "tx_冷却时间") + " " + text(*window, "tx_技能消耗");
        window->destroyF();
        return texts + " " + std::to_string(colored) + " of " + std::to_string(colored + lines);
    };
    EXPECT_EQ(shown(1002, 3), "冷却：0 消耗：15怒气 1 of 6");
    EXPECT_EQ(shown(1005, 1), "冷却：0 消耗:怒气25,hp230 1 of 6");
    // A skill at level 0 still lists its six levels, but none is marked as reached.
    EXPECT_EQ(shown(1010, 0), "被动技能  0 of 6");

    // The Ref keeps the first window's object alive after it is closed, so that it can still be
    // asked whether it has retired.
    const Ref<InfoWindow_Skill> first = make<InfoWindow_Skill>(make<SkillModel>(1002, 1));
    const Ref<InfoWindow_Skill> next = make<InfoWindow_Skill>(make<SkillModel>(1005, 1));
    EXPECT_TRUE(first->isRetired()) << "who goes on to the next skill reads that one alone";
    next->destroyF();
}
