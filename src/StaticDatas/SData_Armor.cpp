#include "StaticDatas/SData_Armor.h"

REFLECT(SData_Armor, Object, getInstance, entry, Dic);
