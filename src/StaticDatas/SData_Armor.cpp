#include "StaticDatas/SData_Armor.h"

#include "StaticDatas/equipment.h"

REFLECT(SData_Armor, Object, getInstance, entry, Dic, creatBaseArmor);

Ref<Object> SData_Armor::creatBaseArmor(int bid, int rank)
{
    const Ref<Object> piece = createEquipment("ArmorModel", getInstance()->Dic[bid], bid, rank);
    Value(piece).set("rank", rank);
    return piece;
}
