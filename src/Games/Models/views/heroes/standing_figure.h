// The figure of a hero, as screens show him.

#pragma once

#include "Games/Models/RoleModel.h"
#include "ui/MyView/MyMC.h"

// The figure stands and breathes, without taking touches. Null until its library is there; see figure_library.h.
Ref<MyMC> standingFigure(const RoleModel& hero);
