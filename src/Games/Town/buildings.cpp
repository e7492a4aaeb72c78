#include "Games/Town/buildings.h"

#include "Games/Models/PlayerMain.h"
#include "StaticDatas/tables.h"

std::span<const Building> buildings()
{
    static constexpr Building all[] = { { "btn_酒馆", "酒馆", "ViewClass_Tavern" },
        { "btn_仓库", "仓库", "ViewClass_Storage" }, { "btn_宝石合成", "合成", "Town_CreatGemsView" },
        { "btn_商店", "商店", "ViewClass_ItemShop", true }, { "btn_邮件", "邮件", nullptr },
        { "btn_训练营", "训练", "ViewClass_Training", true }, { "btn_医院", "医院", "ViewClass_Hospital" } };
    return all;
}

int missingLevel(const Text& feature)
{
    const int level = SData_Town::getInstance()->Dic["解锁"][feature].integer();
    return PlayerMain::getInstance()->Lv < level ? level : 0;
}
