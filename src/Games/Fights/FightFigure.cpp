#include "Games/Fights/FightFigure.h"

REFLECT(FightFigure, Object, show, rebuild, step, stepTo, readonly(frame), readonly(frames), readonly(isComplete),
    follow, hide);
