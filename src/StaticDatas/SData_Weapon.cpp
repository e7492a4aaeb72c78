#include "StaticDatas/SData_Weapon.h"

#include "StaticDatas/equipment.h"

REFLECT(SData_Weapon, Object, getInstance, entry, Dic, creatBaseWeaponModel);

Ref<Object> SData_Weapon::creatBaseWeaponModel(int bid, int rank)
{
    return createEquipment("WeaponModel", getInstance()->Dic[bid], bid, rank);
}
