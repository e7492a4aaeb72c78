/*
 * Shows the resting figure: a reset picks its frame and lets a death that is due happen, and
 * enterF moves it on.
 */
#include "Games/Fights/Actions/Fight_Action_Stand.h"

#include "Games/Fights/Fight_Role.h"

REFLECT(Fight_Action_Stand, Fight_ActionDefault);

void Fight_Action_Stand::resetF()
{
    Fight_ActionDefault::resetF();
    // Slot 3 of camp 1 gives 38, which is frame 8 of 30. A figure without frames would mean a
    // division by zero.
    if (Role->figure->frames() > 0) // Neighbours neither breathe nor blink together.
        Role->figure->stepTo((7 * Role->Position + 17 * Role->camp) % Role->figure->frames());
    Role->dieIfDrained();
}

void Fight_Action_Stand::enterF()
{
    // Camp 2 rests only while stopStandAni is below 1, camp 1 while it is below 2.
    if (Fight_Role::stopStandAni < (Role->camp == 2 ? 1 : 2))
        Role->figure->step(true);
}
