#include "Games/Models/views/heroes/SkillListModel.h"

#include "Games/Models/records.h"
#include "assets/MySourceManager.h"
#include "shell/Tool_ObjUtils.h"

REFLECT(SkillListModel, GamePanel, onShowRole, onClickOneF, FunSelect, canLearn, nowSkill, nowSkillModel, mcOn, urlE);

void SkillListModel::construct(const Ref<SwfSprite>& place, bool learns, const Function& fun)
{
    FunSelect = fun;
    canLearn = learns;
    if (!takePlace(place))
        return;
    mcOn = view->getChildByName("_on");
    if (mcOn) {
        mcOn->removeFromParent();
        mcOn->x(0);
        mcOn->y(0);
    }
    if (const Ref<DisplayObject> placeholder = view->getChildByName("_E")) {
        urlE = placeholder->classLink;
        placeholder->removeFromParent(true);
    }
    const Ref<List> cells = list();
    while (const Ref<SwfSprite> cell = view->getSprite("skill" + Value(cells->length() + 1).toText())) {
        m_cells.push_back(own(make<SkillIconModel>(cell)));
        cells->add(m_cells.back());
    }
    m_isFixed = !m_cells.empty();
    if (m_isFixed)
        own(make<BTNControllerGpu>(view, cells, bind<&SkillListModel::onClickOneF>(this)));
}

void SkillListModel::dispose()
{
    const Ref<SkillListModel> kept = this;
    destroy(mcOn);
    nowSkillModel = nullptr;
    m_hero = nullptr;
    m_marks.clear();
    GamePanel::dispose();
    m_cells.clear();
}

std::vector<int> SkillListModel::sorted(std::vector<int> skills)
{
    sortStably(skills, SkillModel::isBefore);
    return skills;
}

std::vector<Ref<SkillModel>> SkillListModel::skillsOf(const RoleModel& hero) const
{
    std::vector<int> ids;
    for (const auto& [id, skill] : entriesOf(hero.DicSkills))
        if (const auto* model = skill.as<SkillModel>(); model && (canLearn || model->Lv > 0))
            ids.push_back(id.integer());
    std::vector<Ref<SkillModel>> skills;
    for (const int id : sorted(ids))
        skills.push_back(hero.DicSkills[id].as<SkillModel>());
    return skills;
}

void SkillListModel::onShowRole(const Ref<RoleModel>& hero)
{
    if (!view)
        return;
    if (mcOn)
        mcOn->removeFromParent();
    nowSkill = -1;
    nowSkillModel = nullptr;
    for (const Ref<DisplayObject>& mark : std::exchange(m_marks, {}))
        mark->removeFromParent(true);

    const std::vector<Ref<SkillModel>> skills = hero ? skillsOf(*hero) : std::vector<Ref<SkillModel>>();
    const Ref<MySourceManager> assets = MySourceManager::getInstance();
    if (m_isFixed) {
        for (std::size_t index = 0; index < m_cells.size(); ++index)
            m_cells[index]->setSkill(index < skills.size() ? skills[index] : nullptr);
    } else {
        for (const Ref<SkillIconModel>& cell : std::exchange(m_cells, {}))
            cell->destroyF();
        const Ref<List> rows = list();
        for (const Ref<SkillModel>& skill : skills)
            if (const Ref<SwfSprite> sprite
                = controls->MS ? controls->MS->getSlideOne_ByNameFromSwf(library(), "skill") : nullptr) {
                m_cells.push_back(own(make<SkillIconModel>(sprite, skill)));
                rows->add(m_cells.back());
            }
        const Value shown = list({ rows, bind<&SkillListModel::onClickOneF>(this) });
        if (controls->MS)
            m_hero == hero ? controls->MS->renewSlideMc("skill", shown) : controls->MS->addSlideMc("skill", shown);
    }

    const auto* carried = hero ? hero->Arr_SkillEquip.as<List>() : nullptr;
    for (const Ref<SkillIconModel>& cell : m_cells)
        if (cell->skill && carried && carried->indexOf(cell->skill->SID) >= 0)
            if (const Ref<DisplayObject> mark = assets->getObjFromSwf(library(), urlE)) {
                cell->onSelectF(mark);
                m_marks.push_back(mark);
            }
    m_hero = hero;
    onClickOneF(-1);
}

void SkillListModel::onClickOneF(int index)
{
    if (busy())
        return;
    const bool isSkill = index >= 0 && index < static_cast<int>(m_cells.size()) && m_cells[index]->skill;
    nowSkill = index;
    nowSkillModel = isSkill ? m_cells[index]->skill : nullptr;
    if (mcOn)
        mcOn->removeFromParent();
    if (isSkill)
        m_cells[index]->onSelectF(mcOn);
    if (FunSelect)
        FunSelect();
}
