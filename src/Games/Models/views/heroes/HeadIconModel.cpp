#include "Games/Models/views/heroes/HeadIconModel.h"

#include "assets/MySourceManager.h"
#include "object/statics.h"
#include "shell/Tool_Function.h"
#include "shell/Tool_ObjUtils.h"
#include "ui/Tools/Tool_SpriteUtils.h"

REFLECT(HeadIconModel, Sprite, initF, rm, icon, imgBack, swfIcon, inside);

// The measures of the first head that showed, by which all others are placed.
static double widthOfHeads = 0, widthOfFrames = 0;
static const Statics statics(Lifetime::Run, widthOfHeads, widthOfFrames);

void HeadIconModel::construct(const Value& role, const Ref<SwfSprite>& cell, const Text& library, bool isInside)
{
    swfIcon = library;
    m_cell = cell;
    if (cell && isInside) {
        cell->addChild(this);
        inside = true;
    } else if (cell) {
        Tool_SpriteUtils::onAddchild_ChangeParent(this, cell);
    } else {
        m_cell = MySourceManager::getInstance()->getSprFromSwf("SWF_Default", "spr_HeadIcon");
        if (!m_cell)
            m_cell = make<SwfSprite>();
        addChild(m_cell);
    }
    m_numbers = make<MyViewNumsController>(m_cell);
    initF(role);
}

void HeadIconModel::dispose()
{
    const Ref<HeadIconModel> kept = this;
    rm = nullptr;
    destroy(icon, imgBack, m_numbers, m_cell);
    Sprite::dispose();
    retire();
}

void HeadIconModel::x(double x)
{
    if (inside && m_cell)
        m_cell->x(x);
    else
        Sprite::x(x);
}

void HeadIconModel::y(double y)
{
    if (inside && m_cell)
        m_cell->y(y);
    else
        Sprite::y(y);
}

Ref<RoleModel> HeadIconModel::heroOf(const Value& role)
{
    auto* hero = role.as<RoleModel>();
    return hero ? hero : role["rm"].as<RoleModel>();
}

Ref<SwfImage> HeadIconModel::picture(const Text& name) const
{
    const Ref<MySourceManager> assets = MySourceManager::getInstance();
    const Ref<SwfImage> own = swfIcon ? assets->getImgFromSwf(swfIcon, name) : nullptr;
    return own ? own : assets->getImgFromSwf("SWF_IconHead", name);
}

void HeadIconModel::initF(const Value& role)
{
    destroy(icon, imgBack);
    rm = heroOf(role);
    m_numbers->onShowF("num_角色等级", rm ? Value(rm->Lv) : Value(nullptr));
    if (!rm)
        return;
    icon = picture(rm->getHeadIcon());
    if (const Ref<DisplayObject> placeholder = m_cell->getChildByName("b"))
        placeholder->visible(!icon);
    if (icon) {
        if (widthOfHeads <= 0)
            widthOfHeads = icon->width();
        m_cell->addChildAt(icon, 0);
        imgBack = picture("img_头像等级框_" + Value(rm->Rank).toText());
        if (imgBack) {
            if (widthOfFrames <= 0)
                widthOfFrames = imgBack->width();
            m_cell->addChildAt(imgBack, 0);
        }
        if (widthOfFrames > 0) {
            icon->x((widthOfFrames - widthOfHeads) / 2);
            icon->y(icon->x());
        }
    }
    if (touchable())
        Tool_Function::onTouchable(this, false);
}
