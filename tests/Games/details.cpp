// What the details of things tell, and how they open and close.

#include "Games/Models/RoleModel.h"
#include "Games/Models/WeaponModel.h"
#include "Games/Models/equipment_texts.h"
#include "Games/Models/views/things/InfoWindow_Equip.h"
#include "Games/Models/views/things/InfoWindow_Item.h"
#include "Games/Town/AlertWindow_getGift.h"
#include "Games/things.h"
#include "StaticDatas/SData_Skills.h"
#include "shell/Config.h"

// Gives the player one hero who wears a sword and a piece of armour, because much of what the
// details tell depends on who wears what: set counts, comparisons, and which buttons are offered.
class Details : public Things {
protected:
    Details()
    {
        change(R"({"修改佣兵":{"1":{"id":1,"baseid":812,"等级":1,"属性":{"hp":1000,"物攻":50,"速度":9.5},
            "装备":{"武器":{"id":5,"baseid":1,"品质":1,"基础属性":{"物攻":20,"速度":1},"附加属性":{"吸血":3}},
                "防具":{"1":{"id":6,"baseid":1,"品质":2,"部位":1}}}}}})");
    }
    static Ref<EquipmentModel> piece(const char* info)
    {
        const Ref<WeaponModel> made = make<WeaponModel>(1);
        made->setInfo(parseJson(info));
        return made;
    }
    static Ref<RoleModel> hero() { return player()->getRoleModelByNetID(1); }
    // Names only the buttons that are both there and visible, in the order of this list.
    static std::string buttons()
    {
        std::string all;
        for (const char* name : { "btn_装备", "btn_卸下", "btn_辨识" })
            if (const Ref<DisplayObject> button = findNode(name); button && button->visible())
                all += std::string(name) + " ";
        return all;
    }
};

TEST_F(Details, TellWhatAPieceGivesBesides)
{
    SData_Skills::getInstance()->Dic = parseJson(R"({"9":{"Name":"斩"}})");
    const Ref<EquipmentModel> sword = piece(R"({"附加属性":{"hp":200,"命中":-3,"生命上限":"8%","buff描述1":"会发光",
        "技能等级增加":{"9":2,"99":1},"属性随等级加成":{"hp":1},"闪避":"12%"},"等级":6,"职业":[811,812,821]})");
    std::string all;
    for (const Text& line : extraLinesOf(*sword))
        all += line.string() + "|";
    // The description comes first, then plain numbers, skills and percentages. Skill 99 has no row
    // in the table and is left out, and 命中 gets a percent sign though its value is a bare number.
    EXPECT_EQ(all, "会发光|+200生命|-3%命中|角色每级附加：生命+1%|[斩]技能等级+2|+8%生命上限|+12%闪避|");
    // Three jobs give two names, as a name is not repeated. Without a level the line says 1, and
    // -1 stands for everybody.
    EXPECT_EQ(jobsLineOf(*sword), "适用职业：等级6，狂战士，浪人");
    EXPECT_EQ(jobsLineOf(*piece(R"({"职业":[-1]})")), "适用职业：等级1，全体");
    // The order is fixed and not that of the record: hp comes first though it was given last.
    EXPECT_EQ(gemTextOf(parseJson(R"({"物攻":30,"hp":5})")), "生命 +5\n物攻 +30");
}

TEST_F(Details, CountASetAsTheFightDoes)
{
    tables::replace("SData_Set", parseJson(R"({"1":{"名称":"旅人","武器":{"1":{"品质":1},"77":{"品质":1}},
        "防具":[{"baseid":1,"品质":1}],"效果":{"2":{"hp":"6%"},"3":{"速度":4}}}})"));
    tables::replace("SData_Armor", parseJson(R"({"1":{"名称":"布衣","等级":1}})"));
    const auto told = [](const char* info) {
        std::string all;
        for (const SetLine& line : setLinesOf(*piece(info)))
            all += (line.isActive ? "*" : "") + line.text.string() + "|";
        return all;
    };
    // rid 1 makes the hero's other pieces count. His armour is of quality 2 where the set wants 1,
    // which is enough. Weapon 77 has no row, yet it still counts as one of the three pieces, so
    // two are worn and only the effect for two is active.
    EXPECT_EQ(told(R"({"baseid":1,"品质":1,"套装":1,"rid":1})"),
        "*旅人(2/3)|*(普通)长剑Lv1|丢失数据|*(普通)布衣Lv1|*+6%生命(2件)|+4速度(3件)|");
    // Worn by nobody, the piece counts for itself alone, which is too few for any effect.
    EXPECT_EQ(told(R"({"baseid":1,"品质":1,"套装":1})"),
        "*旅人(1/3)|*(普通)长剑Lv1|丢失数据|(普通)布衣Lv1|+6%生命(2件)|+4速度(3件)|");
    EXPECT_EQ(told(R"({"baseid":1,"品质":1,"套装":8})"), "");
}

TEST_F(Details, CompareWithoutTouchingTheHero)
{
    tables::replace("SData_Buff", parseJson(R"({"1":{"属性":{"物攻":"10%"},"生效条件":"必定"}})"));
    tables::replace("SData_Trait", parseJson(R"({"11":{"buff":[1]}})"));
    change(R"({"修改佣兵":{"1":{"特质":{"正面":{"11":{}}}}}})");
    const std::string before = writeJson(hero()->getFightRoleInfo()->get("属性"));
    std::string all;
    for (const ValueChange& change :
        changesBy(hero(), piece(R"({"baseid":1,"品质":1,"基础属性":{"hp":100,"物攻":15,"速度":1.2}})")))
        all += change.name.string() + std::to_string(change.before) + (change.change >= 0 ? "+" : "")
            + std::to_string(change.change) + " ";
    // The trait adds 10% after the sword: 50 + 20 gives 77, and 50 + 15 gives 71.5, shown as 6
    // less. The speeds 10.5 and 10.7 both count as 10. The 3 吸血 of the old sword are lost, since
    // the new one has none.
    EXPECT_EQ(all, "生命1000+100 吸血3-3 物攻77-6 速度10+0 ") << "as his page has it, with his trait";
    // The comparison tries the piece on, so the hero's own record must read the same as before.
    EXPECT_EQ(writeJson(hero()->getFightRoleInfo()->get("属性")), before);
}

TEST_F(Details, OfferWhatFitsThePieceAndTheHero)
{
    player()->ID = 7;
    // The player is 7 and the hero's job 812. What he wears he can take off; what hero 2 wears
    // offers nothing. A piece not yet identified can be identified whatever its job, but one that
    // belongs to player 8 has no buttons at all.
    const std::pair<const char*, const char*> cases[] = {
        { R"({"uid":7,"辨识":true,"职业":[-1]})", "btn_装备 " },
        { R"({"uid":7,"辨识":true,"职业":[812],"rid":1})", "btn_卸下 " },
        { R"({"uid":7,"辨识":true,"职业":[-1],"rid":2})", "" },
        { R"({"uid":7,"辨识":true,"职业":[821]})", "" },
        { R"({"uid":7,"职业":[821]})", "btn_辨识 " },
        { R"({"uid":8,"辨识":true,"职业":[-1]})", "" },
    };
    for (const auto& [info, expected] : cases) {
        const Ref<InfoWindow_Equip> window = make<InfoWindow_Equip>(
            piece(info), [] {}, hero());
        EXPECT_EQ(buttons(), expected) << info;
        window->destroyF();
    }
    // With no callback the window must still open and close, and leave nothing on the screen.
    make<InfoWindow_Equip>(piece(cases[0].first), nullptr, hero())->destroyF();
    EXPECT_FALSE(topmost<InfoWindow>());
}

TEST_F(Details, LieOnEveryScreen)
{
    // Nine effects make the text long, so that the window is as tall as it may get when it is
    // measured on each screen.
    tables::replace("SData_Set", parseJson(R"({"1":{"名称":"旅人","武器":{"1":{"品质":1}},"效果":{"2":{"hp":1,"物攻":1,
        "速度":1,"吸血":1,"命中":1,"闪避":1,"物防":1,"魔防":1,"魔攻":1}}}})"));
    player()->ID = 7;
    for (const char* size : { "1024x768", "1600x720", "800x480" }) {
        play(std::string("device size ") + size + " \n step 3");
        const Ref<InfoWindow_Equip> window = make<InfoWindow_Equip>(
            piece(
                R"({"uid":7,"辨识":true,"职业":[-1],"基础属性":{"hp":100},"套装":1,"附加属性":{"命中":1,"闪避":1,"物防":1}})"),
            [] {}, hero());
        const Rectangle box = window->getBounds(LayerGpuManager::instance.get());
        const Value shown = Config::stageScaleInfo;
        EXPECT_TRUE(box.x >= 0 && box.y >= 0 && box.right() <= shown["屏幕w"].number()
            && box.bottom() <= shown["屏幕h"].number())
            << size;
        window->destroyF();
    }
}

TEST_F(Details, CloseAfterATapButNotAfterAButton)
{
    std::string heard;
    const Function hear = [&](const Value& button) { heard += button.toText().string() + " "; };
    const Ref<InfoWindow_Item> window
        = make<InfoWindow_Item>(thing(R"({"类型":"道具","内容":{"id":1,"baseid":201,"数量":5}})"), hear, 0);
    play("tap btn_使用 \n step 5 \n tap tx_介绍 \n step 1");
    EXPECT_EQ(heard, "btn_使用 ");
    play("tap tx_介绍 \n step 5");
    // null tells that the window was closed without a button. The earlier button did not close it,
    // so one window can report more than once.
    EXPECT_EQ(heard, "btn_使用 null ");
    EXPECT_TRUE(window->isRetired());
}

TEST_F(Details, OfWhatIsEatenInOneGoCountForTheHero)
{
    tables::replace("SData_Misc", parseJson(R"({"401":{"名称":"烤肉","类型":"食物"}})"));
    const Ref<Object> meat = thing(R"({"类型":"道具","内容":{"id":1,"baseid":401,"数量":7}})");
    // The server says how many of the 7 he can eat. When it refuses, the count stays at 1 instead
    // of 0 or all.
    for (const auto& [reply, text, count] :
        { std::tuple{ R"({"结果":true,"数量":3})", "3/7", 3 }, { R"({"结果":false,"失败原因":"忙"})", "1/7", 1 } }) {
        int heard = 0;
        play(std::string("server answer 134 ") + reply);
        const Ref<InfoWindow_Item> window = make<InfoWindow_Item>(
            meat, [&](const Value& given) { heard = given.isNumber() ? given.integer() : -1; }, 0, hero());
        // The limit arrives with the server's answer, so the text is read only after some frames.
        device.step(12);
        EXPECT_EQ(Value(findNode("tx_数量"))["text"].text(), text);
        play("tap btn_全部");
        EXPECT_EQ(heard, count);
        window->destroyF();
    }
}

TEST_F(Details, OfACellGoWithTheNextPressElsewhere)
{
    const Ref<IconModel> cell = make<IconModel>(thing(R"({"类型":"道具","内容":{"id":1,"baseid":201,"数量":5}})"));
    page->addChild(cell);
    cell->openOnTap();
    play("tap 40 40 \n step 3");
    ASSERT_TRUE(topmost<InfoWindow>());
    play("tap tx_介绍 \n step 1");
    EXPECT_TRUE(topmost<InfoWindow>()) << "a press on them does not";
    play("tap 600 600");
    EXPECT_FALSE(topmost<InfoWindow>());
    // Called by name, as opposed to the tap above, and then closed by the cell's own end.
    Value(cell).call("onShowInfoWindow", {}); // Scripts open them so.
    cell->destroyF();
    EXPECT_FALSE(topmost<InfoWindow>()) << "nor do they outlive the cell";
}

TEST_F(Details, OfRewardsStandInARow)
{
    std::string heard;
    const auto open = [&] {
        make<AlertWindow_getGift>(nullptr,
            parseJson(R"([{"类型":"金币","数量":5},{"类型":"道具","baseid":201,"数量":1},{"类型":"钻石","数量":1}])")
                .to<Ref<List>>(),
            [&](bool isConfirmed) { heard += isConfirmed ? "ok " : "beside "; });
        device.step(2);
    };
    open();
    std::string places;
    const Ref<Container> window = dynamic_cast<Container*>(topmost<AlertWindow_getGift>()->getChildAt(0).get());
    for (const Ref<DisplayObject>& child : window->children())
        if (dynamic_cast<IconModel*>(child.get()))
            places += std::to_string(static_cast<int>(child->x())) + " ";
    // 90 apart, with the second of three in the middle. The taps below are 40 further right,
    // inside an icon: 568 hits the second, 478 the first.
    EXPECT_EQ(places, "438 528 618 ");
    play("tap 568 290 \n step 12");
    EXPECT_TRUE(topmost<InfoWindow>()) << "a look at one of them closes nothing";
    // The details of the thing are closed first, so that the next tap reaches the button.
    play("tap tx_介绍 \n step 5 \n tap btn_ok");
    open();
    play("tap 20 20 \n step 2");
    EXPECT_EQ(heard, "ok beside ");
    open();
    play("tap 478 290 \n step 2");
    EXPECT_FALSE(topmost<InfoWindow>()) << "gold has no details";
}
