#include "StaticDatas/SData_AI.h"

REFLECT(SData_AI, Object, getInstance, entry, Dic, SData_AI_WORDS);
