#include "StaticDatas/tables.h"

REFLECT(SData_Faces, Object, getInstance, entry, Dic);
REFLECT(SData_Item, Object, getInstance, entry, Dic);
REFLECT(SData_Material, Object, getInstance, entry, Dic);
REFLECT(SData_Set, Object, getInstance, entry, Dic);
REFLECT(SData_PlayerJob, Object, getInstance, entry, Dic);
REFLECT(SData_viewAniConfig, Object, getInstance, entry, Dic);
REFLECT(SData_Town, Object, getInstance, entry, Dic);
REFLECT(SData_DungeonMonster, Object, getInstance, entry, Dic);
REFLECT(SData_SmallMap, Object, getInstance, entry, Dic);
REFLECT(SData_Shop, Object, getInstance, entry, Dic);
REFLECT(SData_Mall, Object, getInstance, entry, Dic);
REFLECT(SData_Task, Object, getInstance, entry, Dic);
REFLECT(SData_Guide, Object, getInstance, entry, Dic);
REFLECT(SData_Bar, Object, getInstance, entry, Dic);
REFLECT(SData_Achieve, Object, getInstance, Arr);
REFLECT(SData_Tips, Object, getInstance, Arr);
REFLECT(SData_7Day, Object, getInstance, entry, Dic);
REFLECT(SData_Other, Object, getInstance, entry, Dic);
REFLECT(SData_SkillStudy, Object, getInstance, entry, Dic);
REFLECT(SData_Trait, Object, getInstance, entry, Dic);
REFLECT(SData_Assistance, Object, getInstance, entry, Dic);
REFLECT(SData_Activity, Object, getInstance, Arr, Dic_goods, Dic_monthCard);
