// The figures of heroes, as screens show them.

#pragma once

#include "Games/Models/RoleModel.h"
#include "ui/MyView/MyMC.h"

Text figureLibrary(const RoleModel& hero); // "Role811"
Value figureSource(const RoleModel& hero); // What an asset set loads for it.
// Stands and breathes, without taking touches. Null until the library is there.
Ref<MyMC> standingFigure(const RoleModel& hero);
