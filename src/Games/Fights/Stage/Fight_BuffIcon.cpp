/*
 * Builds a buff's icon with its round counter and keeps it beside the holder. The offset given to
 * setXY is stored, and enterF adds it to the holder's current place on each call. The buff is a
 * plain pointer, so it has to outlive the icon's use.
 */
#include "Games/Fights/Stage/Fight_BuffIcon.h"

#include "Games/Fights/Fight_Role.h"
#include "Games/Fights/Stage/ViewClass_FightMain.h"
#include "StaticDatas/SData_Buff.h"
#include "assets/MySourceManager.h"
#include "shell/Tool_ObjUtils.h"

REFLECT(Fight_BuffIcon, Sprite, onShowF, setXY, enterF, buff, sprBack, icon, x0, y0);

void Fight_BuffIcon::construct(Fight_Buff* shown)
{
    buff = shown;
    touchable(false);
    const Ref<MySourceManager> assets = MySourceManager::getInstance();
    sprBack = assets->getSprFromSwf("SWF_FightView", "spr_BuffIcon");
    // Without the frame there is no counter either, and onShowF then does nothing.
    if (!sprBack)
        return;
    addChild(sprBack);
    icon = assets->getImgFromSwf("SWF_FightView", buff->URL_Icon);
    // Index 0 puts the picture beneath the frame's other children.
    if (icon)
        sprBack->addChildAt(icon, 0);
    mnum = make<MyViewNumsController>(sprBack, nullptr, "SWF_FightView");
}

void Fight_BuffIcon::dispose()
{
    const Ref<Fight_BuffIcon> kept = this;
    destroy(mnum, icon, sprBack);
    buff = nullptr;
    Sprite::dispose();
    retire();
}

void Fight_BuffIcon::onShowF()
{
    if (mnum && (buff->TypeLast == SData_Buff::TypeLast_rounds || buff->TypeLast == SData_Buff::TypeLast_delay))
        mnum->onShowF("num_持续", buff->lastRounds);
}

void Fight_BuffIcon::setXY(int x, int y)
{
    x0 = x;
    y0 = y;
    // The icon joins the view the first time it gets a place; later calls only move it.
    if (!parent())
        ViewClass_FightMain::of(*buff->Role)->addLightMc(this);
    enterF();
}

void Fight_BuffIcon::enterF()
{
    x(buff->Role->Role_x + x0);
    y(buff->Role->Role_z + y0);
}
