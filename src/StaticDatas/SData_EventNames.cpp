#include "StaticDatas/SData_EventNames.h"

REFLECT(SData_EventNames, Object, SData_EventNames_WORDS);
