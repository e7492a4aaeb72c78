#include "ui/Tools/isAsSeen.h"

#include "display/stage.h"
#include "shell/Tool_ObjUtils.h"
#include "ui/Tools/AlertSmall.h"

bool isAsSeen(const Value& seen, const Value& now, const Text& what)
{
    if (Tool_ObjUtils::isEqual(seen, now))
        return true;
    Screen::current().coverTouches(); // The second tap of a double one would pay all the same.
    AlertSmall::showF(what + "已经更新，请再看一看！");
    return false;
}
