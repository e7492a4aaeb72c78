/*
 * Checks how the gem panel finds a socket for a chosen gem and how it gives one back. The fixture
 * replaces the table of gem groups, lays the panel over the page's sprite and rewrites the hero's
 * gems through a change. Each test has to put gems on the hero first, since that also hands him to
 * the panel, and then reads the text of request 113.
 */
#include "Games/Models/ItemModel.h"
#include "Games/Town/InfoWindow_RoleGem.h"
#include "Games/things.h"
#include "StaticDatas/SData_CreatGem.h"

class GemSockets : public Things {
protected:
    GemSockets()
    {
        // Group 501 and 502 are kept apart from 521, so a hero whose first gem is 521 has no place
        // for 501 in that main socket.
        SData_CreatGem::getInstance()->Dic = parseJson(R"({"可镶嵌":{"攻击":[501,502],"生命":[521]}})");
        panel = make<InfoWindow_RoleGem>(page->getSprite("宝石"));
    }
    // The gems are pasted in as they are, so they must be one complete JSON value.
    void wear(const char* gems)
    {
        change(std::string(R"({"修改佣兵":{"1":{"id":1,"baseid":812,"宝石":)") + gems + "}}}");
        panel->onShowRole(player()->getRoleModelByNetID(1));
    }

    Ref<InfoWindow_RoleGem> panel;
};

TEST_F(GemSockets, TakeAGemWhereItFits)
{
    struct Case {
        const char* gems;
        int gem;
        const char* asked;
    };
    // Main sockets count from 1 and places from 0. In the fourth case main socket 1 holds a 521
    // and is passed over; in main socket 2 the 0 behind 501 marks a free place, which gives 2 and
    // 1.
    const Case cases[] = {
        { "{}", 501, R"("主孔":1,"孔位":0)" },
        { R"({"1":[501,502]})", 501, R"("主孔":1,"孔位":2)" },
        { R"({"1":[501,502,501]})", 501, R"("主孔":2,"孔位":0)" },
        { R"({"1":[521,-1,null],"2":[501,0]})", 501, R"("主孔":2,"孔位":1)" },
        { R"({"1":[521],"2":[521],"3":[521]})", 501, nullptr },
    };
    for (const Case& one : cases) {
        wear(one.gems);
        asked("");
        play(R"(server answer 113 {"结果": true})");
        panel->onSelectGem(make<ItemModel>(9, one.gem, 1), InfoWindow_RoleGem::Anywhere);
        device.step(3);
        const std::string request = asked("113 ");
        if (one.asked) {
            EXPECT_NE(request.find(one.asked), std::string::npos) << one.gems << request;
        } else {
            // Joined, the two texts prove at once that no request went out and that the player was
            // told why.
            EXPECT_EQ(request + said(), "无法自动装备");
            answer(true);
        }
    }
    wear("{}");
    panel->onSelectGem(make<ItemModel>(9, 501, 1), 1, 2);
    EXPECT_EQ(asked("113 "), "") << "its group has no gem yet";
}

TEST_F(GemSockets, GiveAGemBack)
{
    wear(R"({"2":[501,502]})");
    play(R"(server answer 113 {"结果": true})");
    // The button's name holds main socket 2 and place 1, so gem 502 is taken out and 501 stays.
    play("tap btn_2_1 \n step 2 \n tap btn_卸下 \n step 3");
    EXPECT_NE(asked("113 ").find(R"("操作":"取下","佣兵id":1,"主孔":2,"孔位":1)"), std::string::npos);
    EXPECT_EQ(panel->checkInArea(-50, -50), Value(nullptr));
}
