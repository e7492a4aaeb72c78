#include "StaticDatas/SData_Buff.h"

REFLECT(SData_Buff, Object, getInstance, entry, Dic, WidthIcon, get解除衰减, SData_Buff_WORDS);

double SData_Buff::get解除衰减()
{
    const Value factor = getInstance()->Dic["配置"]["解除衰减"];
    return factor.isNumber() ? factor.number() : 0.5; // The server's table may come without settings.
}
