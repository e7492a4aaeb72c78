// What the player owns or is offered, made from records and tables.

#include "Games/Models/GameObjectModel.h"
#include "Games/Models/RoleModel.h"
#include "Games/Models/SkillModel.h"
#include "StaticDatas/SData_Skills.h"
#include "StaticDatas/tables.h"
#include "object/json.h"

#include <gtest/gtest.h>

namespace {

class OwnedThings : public testing::Test {
protected:
    OwnedThings()
    {
        tables::replace("SData_Weapon", parseJson(R"({"7":{"名称":"长剑","等级":3,"图标":"img_7"}})"));
        tables::replace("SData_Misc", parseJson(R"({"5":{"名称":"药","类型":"药剂","等级":2,"next":6,"介绍":"苦"}})"));
    }
    ~OwnedThings() override { Statics::reset(Lifetime::Run); }

    static Ref<WeaponModel> weapon(const char* info)
    {
        const Ref<WeaponModel> made = make<WeaponModel>(1);
        made->setInfo(parseJson(info));
        return made;
    }
};

} // namespace

TEST_F(OwnedThings, ARecordChangesOrClearsEachFieldOfAPiece)
{
    const Ref<WeaponModel> piece = weapon(R"({"名称":"A","Name":"B","id":9,"baseid":7,"rid":2,"品质":3,"套装":4,
        "buff":{"1":{}},"图标":"img_x","辨识":true,"基础属性":{"物攻":1},"附加属性":{"x":1},"职业":[-1]})");
    EXPECT_EQ(piece->Name, "A");
    EXPECT_EQ(piece->lv, 3) << "the table's";
    EXPECT_EQ(piece->getURL(), "img_x");
    EXPECT_EQ(piece->getTypeString(), "稀有武器");
    EXPECT_TRUE(piece->isChecked && piece->isFitJob(811));

    piece->setInfo(parseJson(R"({"baseid":7,"等级":8,"职业":[812],"辨识":1})"));
    EXPECT_EQ(piece->lv, 8) << "the record's own";
    EXPECT_EQ(piece->toText(), "WeaponModel：A(nid=9,baseid=7)");
    EXPECT_EQ(piece->RoleID, 2);
    EXPECT_EQ(piece->getURL(), "img_7");
    EXPECT_TRUE(piece->setID == 0 && !piece->isChecked && piece->buffs.isAbsent() && piece->dicBaseValue.isAbsent()
        && piece->dicValues.isAbsent());
    EXPECT_TRUE(piece->isFitJob(812) && !piece->isFitJob(811) && !make<ArmorModel>(1)->isFitJob(811));
}

TEST_F(OwnedThings, ValuesReadAsTheyCount)
{
    const std::pair<const char*, const char*> cases[] = {
        { R"({"物攻":100})", "+100物攻" },
        { R"({"暴击率":5,"hp":-3})", "+5%暴击率,-3生命" },
        { R"({})", "" },
        { "null", "" },
    };
    for (const auto& [values, text] : cases)
        EXPECT_EQ(weapon((std::string(R"({"基础属性":)") + values + "}").c_str())->getBaseValueString(), text);
}

TEST_F(OwnedThings, GoodsSpeakForWhatTheyStandFor)
{
    struct Case {
        const char* info;
        const char* name;
        const char* icon;
        const char* words;
        int rank;
        int lv;
    };
    const Case cases[] = {
        { R"({"类型":"金币","数量":100})", "金币x100", "spr_Icon金币", "金币", 0, 0 },
        { R"({"类型":"武器","属性":{"名称":"剑","baseid":7,"品质":4,"基础属性":{"物攻":1}}})", "剑", "img_7", "+1物攻",
            4, 3 },
        { R"({"类型":"防具","图标":"img_y","属性":{"名称":"甲","品质":2}})", "甲", "img_y", "", 2, 1 },
        { R"({"类型":"道具","baseid":5,"数量":2,"等级":7})", "药", "img_Mic_5", "苦", 0, 7 },
        { R"({"类型":"道具","baseid":99})", nullptr, "img_Mic_99", nullptr, 0, 0 },
        { R"({"类型":"素材","baseid":1,"数量":2})", "1号", "img_IconMat1", nullptr, 0, 0 },
        { R"({"类型":"随机防具","品质":3})", "随机防具x0", "img_IconRadomA3", "随机防具", 3, 0 },
        { R"({"类型":"角色碎片","baseid":812,"数量":2,"品质":2})", "角色碎片x2", "img_碎片_812", "角色碎片", 2, 0 },
        { R"({"类型":"经验","数量":1})", "经验x1", nullptr, "经验", 0, 0 },
    };
    for (const Case& one : cases) {
        const Ref<GameObjectModel> goods = make<GameObjectModel>(parseJson(one.info));
        EXPECT_EQ(goods->Name(), one.name) << one.info;
        EXPECT_EQ(goods->getURL(), one.icon) << one.info;
        EXPECT_EQ(goods->介绍(), one.words) << one.info;
        EXPECT_EQ(goods->rank(), one.rank) << one.info;
        EXPECT_EQ(goods->lv(), one.lv) << one.info;
    }
    EXPECT_EQ(make<ItemModel>(3, 5, 2)->toText(), "ItemModel：药(nid=3,baseid=5)x2");
    EXPECT_EQ(make<ItemModel>(3, 5, 2)->nextid, 6);
}

TEST_F(OwnedThings, SkillsTellTheirLevels)
{
    SData_Skills::getInstance()->Dic = parseJson(R"({
        "9":{"Name":"斩","Type":"被动","cd":4,"介绍":"a","升级":[null,null,{"介绍":"b"},{"介绍":"c"},null,{"介绍":"e"}]},
        "8":{"Name":"普攻","介绍":"x"}, "7":{"Name":"射"}})");
    tables::replace("SData_Other", parseJson(R"({"普攻技能":[7]})"));
    tables::replace("SData_SkillStudy", parseJson(R"({"811":{"技能等级上限":2}})"));
    const Ref<SkillModel> skill = make<SkillModel>(9, parseJson(R"({"等级":2})"));
    EXPECT_TRUE(skill->isPassive && skill->cd == 4 && skill->Lv == 2 && !skill->isNorAtk());
    EXPECT_EQ(skill->getMaxLv(), 3) << "the count stops at a gap";
    EXPECT_EQ(writeJson(skill->getEveryLvIntroduce()), R"([null,null,"b","c"])");
    EXPECT_EQ(writeJson(skill->getIntroduceArr(nullptr)), R"([null,"a","b","c"])");

    const Ref<RoleModel> role = make<RoleModel>();
    role->baseID = 811;
    role->onChangeValues("技能等级增加", parseJson(R"({"9":1})"));
    EXPECT_EQ(writeJson(skill->getIntroduceArr(role)), R"([null,"a","b"])");
    EXPECT_EQ(skill->getRealLv(role), 3);
    EXPECT_EQ(skill->getRealLv(nullptr), 2);

    EXPECT_TRUE(make<SkillModel>(8, skill)->isNorAtk() && make<SkillModel>(7, 1)->isNorAtk());
    EXPECT_EQ(make<SkillModel>(8, skill)->Lv, 2);
    const Ref<SkillModel> unknown = make<SkillModel>(6, 3);
    EXPECT_TRUE(unknown->Lv == 3 && unknown->getMaxLv() == 1 && !unknown->getEveryLvIntroduce());
}
