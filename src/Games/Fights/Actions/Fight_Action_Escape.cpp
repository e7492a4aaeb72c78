#include "Games/Fights/Actions/Fight_Action_Escape.h"

#include "Games/Fights/Fight_Role.h"

REFLECT(Fight_Action_Escape, Fight_ActionDefault);

void Fight_Action_Escape::enterF()
{
    Role->figure->step();
    if (Role->figure->isComplete())
        Role->onActionEnd();
}
