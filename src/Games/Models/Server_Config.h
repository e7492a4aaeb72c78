// How the server calls what it stores of a player.

#pragma once

#include "object/class.h"

class Server_Config final : public Object {
public:
    static constexpr const char* Columns_User_账号 = "loginname";
    static constexpr const char* Columns_User_昵称 = "nickname";
    static constexpr const char* Columns_User_等级 = "探索值";
    static constexpr const char* Columns_User_性别 = "sex";
    static constexpr const char* Columns_User_金币 = "gold";
    static constexpr const char* Columns_User_钻石 = "钻石";
    static constexpr const char* Columns_User_头像 = "head";
    static constexpr const char* Columns_User_体力 = "体力";
    static constexpr const char* Columns_User_体力恢复剩余 = "体力恢复时间";
    static constexpr const char* Columns_User_电话 = "phone";
    static constexpr const char* Columns_User_每日 = "dic_everyday";
    static constexpr const char* Columns_User_Roles = "佣兵";
    static constexpr const char* Columns_User_背包 = "背包";
    static constexpr const char* Columns_User_仓库 = "仓库";
    static constexpr const char* Columns_User_编队 = "阵型";
    static constexpr const char* Columns_User_酒馆 = "酒馆";
    static constexpr const char* Columns_User_商城 = "商城";
    static constexpr const char* Columns_User_任务 = "任务";
    static constexpr const char* Columns_User_副本 = "副本";
    static constexpr const char* Columns_User_Flag = "dic_flag";
    static constexpr const char* Columns_User_Fragmentation = "角色碎片";
};

template <>
Class& classOf<Server_Config>();
