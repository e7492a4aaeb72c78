#include "Games/Models/Server_Config.h"

REFLECT(Server_Config, Object, Columns_User_账号, Columns_User_昵称, Columns_User_等级, Columns_User_性别,
    Columns_User_金币, Columns_User_钻石, Columns_User_头像, Columns_User_体力, Columns_User_体力恢复剩余,
    Columns_User_电话, Columns_User_每日, Columns_User_Roles, Columns_User_背包, Columns_User_仓库, Columns_User_编队,
    Columns_User_酒馆, Columns_User_商城, Columns_User_任务, Columns_User_副本, Columns_User_Flag,
    Columns_User_Fragmentation);
