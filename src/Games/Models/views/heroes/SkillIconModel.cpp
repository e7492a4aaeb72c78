#include "Games/Models/views/heroes/SkillIconModel.h"
#include "Games/Models/RoleModel.h"

#include "assets/MySourceManager.h"
#include "display/text/text_field.h"
#include "shell/Tool_ObjUtils.h"
#include "ui/Tools/Tool_Filters.h"

REFLECT(SkillIconModel, GamePanel, setSkill, onSelectF, skill, icon);

void SkillIconModel::construct(const Ref<SwfSprite>& cell, const Ref<SkillModel>& skill)
{
    if (!takePlace(cell))
        return;
    if (const Ref<TextField> text = controls->MT ? controls->MT->getTextField("tx_介绍") : nullptr) {
        text->autoScale(false);
        text->wordWrap(true);
    }
    setSkill(skill);
}

void SkillIconModel::setSkill(const Ref<SkillModel>& shown)
{
    skill = shown;
    destroy(icon, m_frame);
    visible(static_cast<bool>(skill));
    if (!view || !skill)
        return;
    showPicture();
    controls->setText("tx_name", skill->Name);
    controls->setText("tx_介绍", skill->getIntroduceArr(nullptr)->at(1));
    controls->setNum("num_lv", skill->Lv);
    controls->setNum("num_技能等级", skill->Lv);
    controls->setNum("num_技能消耗", skill->firstCost());
    if (const Ref<DisplayObject> back = view->getChildByName("b技能消耗"))
        back->visible(!skill->costValue.isAbsent());
}

void SkillIconModel::showPicture()
{
    if (view->getChildByName("b2"))
        return;
    const Ref<MySourceManager> assets = MySourceManager::getInstance();
    icon = assets->getImgFromSwf("SWF_IconSkill", skill->getURL());
    if (!icon)
        return;
    if (const Ref<DisplayObject> placeholder = view->getChildByName("b"))
        placeholder->removeFromParent(true);
    view->addChildAt(icon, 0);
    m_frame = assets->getImgFromSwf("SWF_IconSkill", "img_技能框上层");
    if (m_frame)
        view->addChildAt(m_frame, 1);
    if (skill->Lv == 0)
        Tool_Filters::addColorFilter(icon, "灰度")->cache(); // The grey is made once, not on each frame.
}

void SkillIconModel::onSelectF(const Ref<DisplayObject>& marker)
{
    if (marker)
        addChild(marker);
}
