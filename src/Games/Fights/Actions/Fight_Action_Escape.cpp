#include "Games/Fights/Actions/Fight_Action_Escape.h"

#include "Games/Fights/Fight_Role.h"
#include "Games/Fights/Stage/Fight_Figure.h"

REFLECT(Fight_Action_Escape, Fight_ActionDefault);

void Fight_Action_Escape::enterF()
{
    if (Role->figure)
        Role->figure->step();
    if (!Role->figure || Role->figure->isComplete())
        Role->onActionEnd();
}
