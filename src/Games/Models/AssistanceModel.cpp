#include "Games/Models/AssistanceModel.h"

#include "Games/Models/SkillModel.h"
#include "Games/Models/views/heroes/InfoWindow_Skill.h"
#include "assets/MySourceManager.h"
#include "shell/Tool_ObjUtils.h"
#include "ui/MyGestures/MyGesture_LongTouch.h"
#include "ui/MyView/MyMouseEventGpu.h"
#include "ui/MyView/MyViewNumsController.h"
#include "ui/Tools/ProgressBar.h"

REFLECT(AssistanceModel, Object, setData, baseID, lv, rank, sid, slv, nowPower, maxPower, setSprite, onShowF, skill);

AssistanceModel::AssistanceModel() = default;
AssistanceModel::~AssistanceModel() = default;

void AssistanceModel::setData(const Value& info)
{
    baseID = info["baseid"].integer();
    lv = info["等级"].integer();
    rank = info["星级"].integer();
    sid = info["技能id"].integer();
    slv = info["技能等级"].integer();
    onShowF();
}

void AssistanceModel::nowPower(int power)
{
    m_nowPower = std::clamp(power, 0, std::max(m_maxPower, 0));
    onShowF();
}

void AssistanceModel::maxPower(int power)
{
    m_maxPower = power;
    nowPower(m_nowPower);
}

void AssistanceModel::setSprite(const Ref<Container>& box, const Function& onSkill)
{
    destroyF();
    m_box = box;
    m_onSkill = onSkill;
    m_numbers = make<MyViewNumsController>(box);
    if (const Ref<DisplayObject> bar = box->getChildByName("_进度条")) {
        m_bar = make<ProgressBar>();
        m_bar->initScalingY(bar);
    }
    if (const Ref<DisplayObject> holder = box->getChildByName("技能图标"))
        showSkill(holder);
    if (baseID > 0)
        onShowF();
}

void AssistanceModel::showSkill(const Ref<DisplayObject>& holder)
{
    if (sid <= 0)
        return holder->removeFromParent(true);
    skill = make<SkillModel>(sid, slv);
    m_numbers->onShowF("num_技能等级", slv);
    m_numbers->onShowF("num_技能消耗", cost());
    const Ref<DisplayObject> icon = MySourceManager::getInstance()->getImgFromSwf("SWF_IconSkill", skill->getURL());
    if (auto* container = dynamic_cast<Container*>(holder.get()); container && icon)
        container->addChild(icon);
    m_touch = make<MyMouseEventGpu>(holder);
    m_touch->setValue("点击", bind<&AssistanceModel::onTap>(this));
    m_hold = make<MyGesture_LongTouch>(
        holder, bind<&AssistanceModel::onHeld>(this), nullptr, InfoWindow_Skill::secondsToHold);
}

// Held like a hero's skill, it is explained, and not used.
void AssistanceModel::onHeld()
{
    m_touch->setValue("停止本次");
    m_details = make<InfoWindow_Skill>(skill, whileAlive(this, [this] { m_details = nullptr; }));
}

int AssistanceModel::cost() const { return skill->firstCost().integer(); } // Rage stands first.

void AssistanceModel::onTap()
{
    if (const Function onSkill = m_onSkill; onSkill && skill && cost() <= m_nowPower)
        onSkill();
}

void AssistanceModel::onShowF()
{
    if (!m_box)
        return;
    m_numbers->onShowF("num_古神等级", lv);
    m_numbers->onShowF("num_怒气", m_nowPower);
    if (m_bar)
        m_bar->ratio(m_maxPower > 0 ? static_cast<double>(m_nowPower) / m_maxPower : 0);
}

void AssistanceModel::destroyF()
{
    destroy(m_details, m_hold, m_touch, m_bar, m_numbers, m_box);
    m_onSkill = nullptr;
    skill = nullptr;
}
