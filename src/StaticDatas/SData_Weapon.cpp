#include "StaticDatas/SData_Weapon.h"

REFLECT(SData_Weapon, Object, getInstance, entry, Dic);
