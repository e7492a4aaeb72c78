#include "Games/Fights/FightFigure.h"

#include "Games/Fights/Buffs/Fight_Buff.h"

REFLECT(FightFigure, Object, show, rebuild, step, stepTo, readonly(frame), readonly(frames), readonly(isComplete),
    follow, hide);
