#include "Games/Models/WeaponModel.h"

#include "StaticDatas/SData_Default.h"
#include "StaticDatas/SData_Weapon.h"

REFLECT(WeaponModel, EquipmentModel);

Value WeaponModel::row() const { return SData_Weapon::getInstance()->Dic[baseID]; }

Text WeaponModel::getTypeString() const { return SData_Default::entry("品质名")[rank].text() + "武器"; }
