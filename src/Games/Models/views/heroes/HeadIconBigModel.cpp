#include "Games/Models/views/heroes/HeadIconBigModel.h"

#include "Games/Models/views/heroes/HeadIconModel.h"
#include "assets/MySourceManager.h"
#include "shell/Tool_ObjUtils.h"
#include "ui/Tools/Tool_SpriteUtils.h"

REFLECT(HeadIconBigModel, Sprite, initF, rm);
REFLECT(HeadIconBigMainModel, GamePanel, initRole, nowRole);

void HeadIconBigModel::construct(const Value& role, const Ref<SwfSprite>& cell, const Text&)
{
    if (!cell)
        return;
    m_cell = cell;
    Tool_SpriteUtils::onAddchild_ChangeParent(this, cell);
    initF(role);
}

void HeadIconBigModel::dispose()
{
    const Ref<HeadIconBigModel> kept = this;
    rm = nullptr;
    destroy(m_icon, m_frame, m_cell);
    Sprite::dispose();
    retire();
}

void HeadIconBigModel::initF(const Value& role)
{
    destroy(m_icon, m_frame);
    rm = HeadIconModel::heroOf(role);
    if (!rm || !m_cell)
        return;
    const Ref<MySourceManager> assets = MySourceManager::getInstance();
    m_icon = assets->getImgFromSwf("SWF_IconHead2", rm->getHeadIcon());
    if (const Ref<DisplayObject> placeholder = m_cell->getChildByName("b"))
        placeholder->visible(!m_icon);
    if (!m_icon)
        return;
    m_cell->addChildAt(m_icon, 0);
    m_frame = assets->getImgFromSwf("SWF_IconHead2", "img_大头像等级框_" + Value(rm->Rank).toText());
    if (m_frame)
        m_cell->addChild(m_frame);
}

void HeadIconBigMainModel::construct(const Ref<SwfSprite>& cell)
{
    if (!takePlace(cell))
        return;
    m_head = own(make<HeadIconBigModel>(nullptr, view->getSprite("_icon")));
    showSigns(false);
}

// The signs before level and stars say nothing without a number.
void HeadIconBigMainModel::showSigns(bool shown) const
{
    for (const char* name : { "_lv", "_star" })
        if (const Ref<DisplayObject> sign = view->getChildByName(name))
            sign->visible(shown);
}

void HeadIconBigMainModel::initRole(const Ref<RoleModel>& hero)
{
    nowRole = hero;
    if (!m_head)
        return;
    m_head->initF(hero);
    showSigns(static_cast<bool>(hero));
    controls->setNum("num_lv", hero ? Value(hero->Lv) : Value(nullptr));
    controls->setNum("num_星级", hero ? Value(hero->Star) : Value(nullptr));
    controls->setText("tx_name", hero ? hero->Name : Text(""));
}
