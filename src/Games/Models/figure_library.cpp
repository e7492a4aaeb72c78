#include "Games/Models/figure_library.h"

#include "StaticDatas/tables.h"

Text figureLibrary(int kind) { return "Role" + Value(kind).toText(); }

Value figureSource(int kind)
{
    const Text library = figureLibrary(kind);
    const bool isSkeleton = !SData_Faces::getInstance()->Dic[kind]["skel"].isAbsent();
    return isSkeleton ? list({ library, "qmc", library }) : list({ library, "swf" });
}
