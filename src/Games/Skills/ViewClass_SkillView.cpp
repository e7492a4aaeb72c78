#include "Games/Skills/ViewClass_SkillView.h"

#include "Games/Models/PlayerMain.h"
#include "Games/Models/views/UserInfoModel.h"
#include "Games/Skills/SkillInfo.h"
#include "Games/Skills/SkillLvupWin.h"
#include "Games/Skills/skill_study.h"
#include "display/stage.h"
#include "net/CMD/commands.h"
#include "ui/Tools/AlertSmall.h"
#include "ui/Tools/Tool_ViewFit.h"

REFLECT(ViewClass_SkillView, GameWindow);

ViewClass_SkillView::ViewClass_SkillView() = default;
ViewClass_SkillView::~ViewClass_SkillView() = default;

void ViewClass_SkillView::construct(const Function& fun)
{
    tellsFirst = true;
    Fun = fun;
    open("SWF_SkillView", "spr_View", { "SWF_IconHead", "SWF_IconSkill" }, Tool_ViewFit::onViewFitF);
}

void ViewClass_SkillView::onOpen()
{
    own(make<UserInfoModel>(view->getSprite("_账号信息")));
    m_info = own(make<SkillInfo>(view->getSprite("_skillinfo"), bind<&ViewClass_SkillView::onWish>(this)));
    m_skills = own(make<SkillListModel>(view->getSprite("_skills"), true, bind<&ViewClass_SkillView::onSkill>(this)));
    m_heroes = own(make<RoleListModel>(view->getSprite("rolelist"), bind<&ViewClass_SkillView::onHero>(this)));
    m_heroes->onShowNowEquipRole();
    m_heroes->onClickRoleModel(PlayerMain::getInstance()->getPlayerMainRole());
}

void ViewClass_SkillView::onHero()
{
    if (m_heroes)
        m_skills->onShowRole(m_heroes->nowRoleModel);
}

void ViewClass_SkillView::onSkill()
{
    m_info->show(m_heroes ? m_heroes->nowRoleModel : nullptr, m_skills ? m_skills->nowSkillModel : nullptr);
}

void ViewClass_SkillView::onWish(const Text& button)
{
    const Ref<RoleModel> hero = m_heroes->nowRoleModel;
    const Ref<SkillModel> skill = m_skills->nowSkillModel;
    if (!hero || !skill)
        return;
    if (button == "btn_升级")
        return study();
    const bool isCarried = button == "btn_取下";
    if (!isCarried && (skill->isNorAtk() || skill->isPassive))
        return;
    ask<CMD114>({ { "操作", isCarried ? "卸下" : "装备" }, { "佣兵id", hero->NetID }, { "技能id", skill->SID } },
        bind<&ViewClass_SkillView::refresh>(this));
}

void ViewClass_SkillView::refresh()
{
    Screen::current().coverTouches(); // The button that undoes it lies there now.
    const int selected = m_skills->nowSkill;
    m_skills->onShowRole(m_heroes->nowRoleModel);
    m_skills->onClickOneF(selected);
}

void ViewClass_SkillView::study()
{
    const Ref<RoleModel> hero = m_heroes->nowRoleModel;
    const Ref<SkillModel> skill = m_skills->nowSkillModel;
    if (!skill_study::canRise(*hero, *skill))
        return AlertSmall::showF("该技能已无法升级");
    own(make<SkillLvupWin>(hero, skill, busyUntil(bind<&ViewClass_SkillView::onStudied>(this))));
}

void ViewClass_SkillView::onStudied(bool isDone)
{
    if (!isDone)
        return;
    refresh();
    const Ref<SkillModel> skill = m_skills->nowSkillModel;
    const int cap = skill_study::cap(*m_heroes->nowRoleModel);
    if (skill && cap > 0 && (skill->Lv < cap || skill->Lv < skill->getMaxLv()))
        study(); // The next level, or why there is none.
}
