// The tables that are nothing but their data. Those that offer more have a file of their own.

#pragma once

#include "StaticDatas/Table.h"

// clang-format off

// What an update stored or, without one, what is built in.
struct SData_Faces final : Table<SData_Faces> { Value Dic = data(); };                   // figures, by role
struct SData_Item final : Table<SData_Item> { Value Dic = data(); };                     // by base id
struct SData_Material final : Table<SData_Material> { Value Dic = data(); };             // by base id
struct SData_Set final : Table<SData_Set> { Value Dic = data(); };                       // sets of equipment
struct SData_PlayerJob final : Table<SData_PlayerJob> { Value Dic = data(); };
struct SData_viewAniConfig final : Table<SData_viewAniConfig> { Value Dic = data(); };   // how screens enter, by class
struct SData_Town final : Table<SData_Town> { Value Dic = data(); };                     // its roads and what opens when
struct SData_DungeonMonster final : Table<SData_DungeonMonster> { Value Dic = data(); }; // by fight
struct SData_SmallMap final : Table<SData_SmallMap> { Value Dic = data(); };
struct SData_Shop final : Table<SData_Shop> { Value Dic = data(); };                     // prices
struct SData_Mall final : Table<SData_Mall> { Value Dic = data(); };                     // what is sold for money
struct SData_Task final : Table<SData_Task> { Value Dic = data(); };
struct SData_Guide final : Table<SData_Guide> { Value Dic = data(); };                   // the steps of the tutorials
struct SData_Bar final : Table<SData_Bar> { Value Dic = data(); };
struct SData_Achieve final : Table<SData_Achieve> { Value Arr = data(); };
struct SData_Tips final : Table<SData_Tips> { Value Arr = data(); };                     // shown while loading

// What is built in, whatever an update stored.
struct SData_7Day final : Table<SData_7Day> { Value Dic = builtIn(); };
struct SData_Other final : Table<SData_Other> { Value Dic = builtIn(); };                // amounts; an absent one is 0
struct SData_SkillStudy final : Table<SData_SkillStudy> { Value Dic = builtIn(); };      // by hero kind

// Nothing until the server sends it.
struct SData_Trait final : Table<SData_Trait> { Value Dic = stored(); };
struct SData_Assistance final : Table<SData_Assistance> { Value Dic = stored(); };
struct SData_Activity final : Table<SData_Activity> { Value Arr, Dic_goods, Dic_monthCard; };

// clang-format on
