#include "Games/Fights/Actions/Fight_Action_Hurt.h"

#include "Games/Fights/Fight_Role.h"

REFLECT(Fight_Action_Hurt, Fight_ActionDefault);

void Fight_Action_Hurt::resetF()
{
    if (Role->isDead)
        url = Role->row()["Action"]["死亡"]["url"].text();
    Fight_ActionDefault::resetF();
}

void Fight_Action_Hurt::enterF()
{
    Role->figure->step();
    if (!Role->figure->isComplete())
        return;
    if (Role->isDead)
        Role->figure->hide();
    Role->changeRoleFlag("站立");
}
