#include "Games/Skills/SkillInfo.h"

#include "Games/Models/views/heroes/SkillLevelText.h"
#include "Games/Skills/skill_study.h"

REFLECT(SkillInfo, GamePanel, show);

SkillInfo::SkillInfo() = default;
SkillInfo::~SkillInfo() = default;

void SkillInfo::construct(const Ref<SwfSprite>& panel, const Function& fun)
{
    Fun = fun;
    if (!takePlace(panel))
        return;
    if (const Ref<DisplayObject> line = view->getChildByName("one")) {
        m_place = { line->x(), line->y() };
        m_line = line->classLink;
        line->removeFromParent(true);
    }
    visible(false);
}

void SkillInfo::show(const Ref<RoleModel>& hero, const Ref<SkillModel>& skill)
{
    visible(static_cast<bool>(skill));
    if (!skill || !view)
        return;
    controls->setText("tx_name", skill->Name);
    controls->setNum("num_lv", skill->Lv);
    controls->setNum("num_cd", skill->cd);
    controls->setNum("num_cost", skill->costValue.isAbsent() ? Value(0) : skill->firstCost());
    showLevels(hero, *skill);
    showButtons(hero, *skill);
}

void SkillInfo::showLevels(const Ref<RoleModel>& hero, const SkillModel& skill)
{
    for (const Ref<SkillLevelText>& line : std::exchange(m_levels, {}))
        line->destroyF();
    m_levels = levelTexts(skill, hero, "SWF_SkillView", m_line, m_place);
    double height = 0;
    for (const Ref<SkillLevelText>& line : m_levels) {
        view->addChild(own(line));
        height += line->H;
    }
    const Ref<DisplayObject> button = view->getChildByName("btn_升级");
    const double room = button ? button->y() - m_place.y : height;
    if (height <= room)
        return;
    for (const Ref<SkillLevelText>& line : m_levels) { // Six levels of long texts are written smaller.
        line->y(m_place.y + (line->y() - m_place.y) * room / height);
        line->scaleX(room / height);
        line->scaleY(room / height);
    }
}

// A skill at its limit can still be carried and put away.
void SkillInfo::showButtons(const Ref<RoleModel>& hero, const SkillModel& skill) const
{
    const bool canStudy = hero && !skill_study::entryOf(*hero).isAbsent() && !skill.isNorAtk();
    const bool canCarry = canStudy && !skill.isPassive;
    const auto* carried = hero ? hero->Arr_SkillEquip.as<List>() : nullptr;
    const bool isCarried = carried && carried->indexOf(skill.SID) >= 0;
    controls->MBC->onVisible("btn_升级", canStudy && skill_study::canRise(*hero, skill));
    controls->MBC->onVisible("btn_携带", canCarry && !isCarried);
    controls->MBC->onPause("btn_携带", skill.Lv < 1); // It has to be learnt first.
    controls->MBC->onVisible("btn_取下", canCarry && isCarried);
}
