#include "Games/Fights/Stage/Fight_SkillIcon.h"

#include "Games/Fights/Actions/Fight_Action_SkillDefault.h"
#include "assets/MySourceManager.h"
#include "shell/Tool_ObjUtils.h"

REFLECT(Fight_SkillIcon, Object);

void Fight_SkillIcon::construct(const Ref<Container>& slot, Fight_Action_SkillDefault* skill)
{
    const Ref<MySourceManager> assets = MySourceManager::getInstance();
    m_icon = assets->getSprFromSwf("SWF_FightView", "spr_技能图标");
    if (!m_icon)
        return;
    if (auto* sprite = dynamic_cast<SwfSprite*>(slot.get())) // A finger is wider than the picture's edge.
        sprite->metaData = record({ { "鼠标区域", record({ { "x0", 0 }, { "x1", 70 }, { "y0", 0 }, { "y1", 70 } }) } });
    slot->addChild(m_icon);
    const Ref<DisplayObject> badge = m_icon->getChildByName("b技能消耗");
    if (badge)
        badge->visible(false);
    if (const Ref<SwfImage> picture = assets->getImgFromSwf("SWF_IconSkill", skill->getIconURL())) {
        m_icon->addChildAt(picture, 0);
        if (const Ref<DisplayObject> empty = m_icon->getChildByName("b"))
            empty->visible(false);
        m_controls = make<MyViewAllCompsController>(m_icon);
        m_controls->setText("tx_name", skill->getShownName());
        m_controls->setNum("num_技能等级", skill->Lv);
        if (const Value cost = skill->cost.as<List>() ? skill->cost[0] : skill->cost; !cost.isAbsent()) {
            m_controls->setNum("num_技能消耗", cost);
            if (badge)
                badge->visible(true);
        }
    }
    if (skill->countCD > 0)
        if (const Ref<SwfSprite> overlay = assets->getSprFromSwf("SWF_FightView", "spr_CD")) {
            m_icon->addChild(overlay);
            m_turns = make<MyViewNumsController>(overlay);
            m_turns->onShowF("num_冷却", skill->countCD);
        }
    if (skill->isShield)
        if (const Ref<SwfImage> overlay = assets->getImgFromSwf("SWF_FightView", "img_无法使用"))
            m_icon->addChild(overlay);
}

void Fight_SkillIcon::destroyF()
{
    destroy(m_turns, m_controls, m_icon);
    retire();
}
