#include "StaticDatas/SData_RolePiece.h"

#include "object/numbers.h"

REFLECT(
    SData_RolePiece, Object, getInstance, entry, Dic, getNeedExp, getExpFromGameObj, getGoldFromExp, getAllIDtoRole);

int SData_RolePiece::getNeedExp(const Value& hero, int star)
{
    const int needed = getInstance()->Dic["所需经验"][hero["Rank"]][star == -1 ? hero["Star"] : Value(star)].integer();
    return needed ? needed : -1;
}

int SData_RolePiece::getExpFromGameObj(const Value& obj)
{
    return toInt32(getInstance()->Dic["碎片经验"][obj["baseID"]].number() * obj["Num"].number());
}

int SData_RolePiece::getGoldFromExp(double exp) { return toInt32(getInstance()->Dic["经验金币消耗比"].number() * exp); }

Value SData_RolePiece::getAllIDtoRole(const Value& rid) { return getInstance()->Dic["适用范围"][rid]; }
