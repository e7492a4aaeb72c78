#include "Games/Models/ArmorModel.h"

#include "StaticDatas/SData_Armor.h"
#include "StaticDatas/SData_Default.h"

REFLECT(ArmorModel, EquipmentModel);

Value ArmorModel::row() const { return SData_Armor::getInstance()->Dic[baseID]; }

Text ArmorModel::getTypeString() const
{
    return SData_Default::entry("品质名")[rank].text() + SData_Default::entry("部位名")[position].text();
}
