// What shows heroes: their heads, the list of them, and notices about them.

#include "Games/Models/views/heroes/HeadIconBigModel.h"
#include "Games/Models/views/heroes/HeadIconModel.h"
#include "Games/Models/views/heroes/RoleListModel.h"
#include "Games/Models/views/heroes/TezhiAni_food.h"
#include "Games/screens.h"
#include "shell/LSOManager.h"
#include "shell/MainManager.h"
#include "ui/Tools/AlertSmall.h"

namespace {

// Five heroes with chosen ties: 甲 and 乙 share job, level and quality, and 甲 and 丁 share the stars.
// Tests read an order as the row of one-character names.
class HeroViews : public Screens {
protected:
    HeroViews()
    {
        load({ "SWF_IconHead", "SWF_IconHead2" });
        change(R"({"佣兵":{
            "7":{"id":7,"baseid":811,"昵称":"甲","职业":"战","等级":5,"品质":1,"星级":3},
            "2":{"id":2,"baseid":821,"昵称":"乙","职业":"战","等级":5,"品质":1,"星级":1},
            "3":{"id":3,"baseid":873,"昵称":"丙","职业":"法","等级":9,"品质":2,"星级":1},
            "4":{"id":4,"baseid":912,"昵称":"丁","职业":"牧","等级":1,"品质":4,"星级":3},
            "5":{"id":5,"baseid":859,"昵称":"主","职业":"弓","等级":1,"品质":1,"星级":1,"主角":1}}})");
    }

    // Without an order the list takes the one stored by LSOManager. Each call back to the owner
    // adds one to told.
    Ref<RoleListModel> makeList(const Text& sort = nullptr)
    {
        return make<RoleListModel>(
            show("SWF_Default", "spr_角色列表"), [this] { ++told; }, sort);
    }
    // Takes lists of heroes as well as lists of records that hold one under role.
    static std::string names(const Ref<List>& heroes)
    {
        std::string text;
        for (const Value& hero : heroes->items)
            text += (hero.as<RoleModel>() ? hero : hero["role"])["Name"].text().string();
        return text;
    }

    int told = 0;
};

} // namespace

TEST_F(HeroViews, ListHeroesInTheOrderThatThePlayerChose)
{
    // 主 leads each order, although his level, quality and stars are the lowest here. By level 丙
    // follows with 9, then 乙 and 甲 with 5 each, then 丁 with 1.
    for (const auto& [sort, order] : std::initializer_list<std::pair<const char*, const char*>>{
             { "等级", "主丙乙甲丁" }, { "品质", "主丁丙乙甲" }, { "星级", "主丁甲丙乙" }, { "职业", "主丁丙乙甲" } }) {
        const Ref<RoleListModel> heroes = makeList(sort);
        EXPECT_EQ(names(heroes->Arr_roles), order) << sort;
        heroes->destroyF();
    }
    // The last order given is remembered for the next list.
    EXPECT_EQ(LSOManager::get("rolelist排序"), "职业");
    LSOManager::put("rolelist排序", "颜色"); // Nobody offers that.
    EXPECT_EQ(makeList()->typeSort, "等级");
}

TEST_F(HeroViews, KeepTheSelectedHeroWhenTheListIsSortedAndForgetOneWhoLeft)
{
    player->Dic_RolesNewMention = dictionary({ { 3, true } });
    const Ref<RoleListModel> heroes = makeList();
    // The click names the hero by his id, while nowRole is his index in the list; 丁 happens to
    // have 4 for both.
    heroes->onClickNetid(4);
    EXPECT_EQ(heroes->nowRole, 4);
    told = 0;
    play("tap btn_品质 \n step 3");
    // Sorting by quality moves 丁 from index 4 to 1. The selection follows the hero, not the index.
    EXPECT_EQ(heroes->nowRoleModel->Name, "丁");
    EXPECT_EQ(heroes->nowRole, 1);
    EXPECT_EQ(told, 2);
    // A refused click leaves the earlier selection as it was.
    heroes->FunCheckCanSelect = [](const Value& hero) { return hero["NetID"] != 7; };
    heroes->onClickNetid(7);
    EXPECT_EQ(heroes->nowRoleModel->Name, "丁");
    // The text 删除 in place of a record removes the hero. The list then has to drop its reference
    // to him, too.
    change(R"({"佣兵":{"4":"删除"}})");
    EXPECT_EQ(names(heroes->Arr_roles), "主丙乙甲");
    EXPECT_FALSE(heroes->nowRoleModel);
    heroes->destroyF();
    // The marks for new heroes go when the list is destroyed.
    EXPECT_TRUE(player->Dic_RolesNewMention.isAbsent());
}

TEST_F(HeroViews, SelectSeveralHeroesUpToTheLimit)
{
    const Ref<RoleListModel> heroes = makeList(); // 主丙乙甲丁
    heroes->onClickNetid(7);
    heroes->changeMutiSelect(2);
    heroes->changeMutiSelect(3);
    told = 0;
    // The third click finds no room and is ignored.
    for (const int id : { 3, 2, 4 })
        heroes->onClickNetid(id);
    EXPECT_EQ(names(heroes->getAllSelectRole()), "丙乙");
    heroes->onClickNetid(3);
    EXPECT_EQ(names(heroes->getAllSelectRole()), "乙");
    // Two choices and one taken back are told; the refused click is not.
    EXPECT_EQ(told, 3);
    play("tap btn_星级 \n step 3");
    EXPECT_EQ(names(heroes->getAllSelectRole()), "") << "the hero selected before is chosen for something else";
    // One hero at a time is plain selection again, and there is no list at all, not an empty one.
    heroes->changeMutiSelect(1);
    EXPECT_FALSE(heroes->getAllSelectRole());
}

TEST_F(HeroViews, LetHeroesBePulledOutOfTheListToTheLeft)
{
    const Ref<RoleListModel> heroes = makeList();
    std::string dropped;
    // The list is captured by reference, because a Ref held in its own callback would keep it
    // alive for good.
    heroes->FunDrag = [&](int index, const Point& place) {
        dropped += heroes->getRoleModelByIndex(index)->Name.string() + std::to_string(std::lround(place.x));
    };
    // Moves the list to the right, so that there is room on its left to drop a hero.
    heroes->x(700);
    play("drag 830,210 400,230 12 \n step 2");
    EXPECT_EQ(dropped, "丙400");
    // The same start but a pull upwards: the direction decides between dragging and scrolling.
    play("drag 830,210 830,120 12 \n step 2");
    EXPECT_EQ(dropped, "丙400") << "that scrolls the list";
}

TEST_F(HeroViews, ShowHeadsOfHeroesAndFighters)
{
    // The picture follows baseid 912 and the frame follows quality 4. A head accepts either a
    // record with the hero under rm or the hero himself.
    const Ref<RoleModel> hero = player->getRoleModelByNetID(4);
    const Ref<HeadIconModel> head
        = make<HeadIconModel>(record({ { "rm", hero } }), show("SWF_Default", "spr_HeadIcon"));
    EXPECT_EQ(head->rm, hero);
    EXPECT_EQ(head->icon->classLink, "img_Head_912");
    EXPECT_EQ(head->imgBack->classLink, "img_头像等级框_4");
    EXPECT_DOUBLE_EQ(head->icon->x(), 7);
    // Null takes both pictures away, so a head can be used again for an empty place.
    head->initF(nullptr);
    EXPECT_FALSE(head->icon || head->imgBack);

    hero->baseID = 4711; // Nobody has drawn him.
    head->initF(hero);
    EXPECT_FALSE(head->icon);
    const Ref<SwfSprite> cell = show("SWF_Default", "spr_HeadIcon");
    // With the last argument true the head works within the given cell: it shows the cell's b, and
    // moving the head moves the cell.
    const Ref<HeadIconModel> inside = make<HeadIconModel>(hero, cell, nullptr, true);
    EXPECT_TRUE(cell->getChildByName("b")->visible());
    inside->x(33);
    EXPECT_EQ(cell->x(), 33);
}

TEST_F(HeroViews, TellOfTraitsOneAfterAnother)
{
    // Counts the clips on the top layer by class name; notices of other kinds are not included.
    const auto shown = [] {
        int clips = 0;
        for (const Ref<DisplayObject>& child : LayerGpuManager::instance->LayerTop->children())
            clips += child->objectClass().name == "TmpMovieClip";
        return clips;
    };
    const Ref<RoleModel> hero = player->getRoleModelByNetID(4);
    const auto tell = [&](const char* type) {
        TezhiAni_food::onShowOne(record({ { "type", type }, { "value", "吃货I" }, { "role", hero } }));
    };
    // All three come in the same frame, but a new one may start only 24 frames after the last, so
    // the others wait.
    for (int count = 0; count < 3; ++count)
        tell("自身回复量_正");
    EXPECT_EQ(shown(), 1);
    device.step(23);
    EXPECT_EQ(shown(), 1);
    device.step();
    EXPECT_EQ(shown(), 2);
    // The third begins after 24 of these frames, and 10 more pass before the next is told.
    device.step(24 + 10);
    tell("没有"); // The type has no clip, and comes 10 frames after the last one began.
    // 10 and 13 make 23 frames, one too few; the single step below completes the 24. A type
    // without a clip is told by a small notice instead.
    device.step(13);
    EXPECT_FALSE(AlertSmall::NowMC);
    device.step();
    EXPECT_TRUE(AlertSmall::NowMC);
    device.step(60);
    EXPECT_EQ(shown(), 0);
}
