#include "Games/Fights/Stage/Fight_SkillAni.h"

#include "Games/Fights/Stage/ViewClass_FightMain.h"
#include "Games/Fights/fight_words.h"
#include "Games/Models/records.h"
#include "StaticDatas/SData_Buff.h"
#include "StaticDatas/SData_Skills.h"
#include "assets/MySourceManager.h"
#include "shell/Tool_ObjUtils.h"
#include "shell/warn.h"

REFLECT(Fight_SkillAni, Fight_Flying);

void Fight_SkillAni::construct(const Value& skill, const Value& target)
{
    begin(skill);
    int camp = m_skill->targetSide();
    if (const auto* one = target.as<Fight_Role>()) {
        m_targets = list({ target });
        camp = one->camp;
        x(one->Role_x);
        y(one->Role_z);
    } else {
        m_targets = target.to<Ref<List>>();
        const Point& middle = camp == 1 ? m_view->middleXYLeft : m_view->middleXYRight;
        x(middle.x);
        y(middle.y);
        if (m_skill->isAttack())
            narrowByTaunt();
    }
    if (!takeClip(m_skill->Ani_swf, m_skill->Ani_url)) {
        warn({ m_skill->Name + "：" + m_skill->Ani_url + "：动画为null" });
        strike();
        return dispose();
    }
    m_clip->scaleX(camp == 1 ? -1 : 1);
    showBehind(camp);
    m_view->addFlyObject(this);
}

void Fight_SkillAni::narrowByTaunt()
{
    for (const Value& target : m_targets->items) {
        auto* one = target.as<Fight_Role>();
        one->checkBuffF(SData_Buff::BuffCheckType_被击前);
        if (one->isMarked(mark::唯一)) {
            m_targets = list({ target });
            return;
        }
    }
}

void Fight_SkillAni::showBehind(int camp)
{
    if (!m_skill->Ani_urlG)
        return;
    m_behind = MyMC::onNewByMc(MySourceManager::getInstance()->getMcFromSwf(m_skill->Ani_swf, m_skill->Ani_urlG));
    if (!m_behind)
        return;
    m_behind->touchable(false);
    m_behind->scaleX(camp == 2 ? -1 : 1);
    m_behind->x(x());
    m_behind->y(y());
    m_view->addLightMc(m_behind, true);
}

void Fight_SkillAni::dispose()
{
    destroy(m_behind);
    m_targets = nullptr;
    Fight_Flying::dispose();
}

void Fight_SkillAni::enterF()
{
    if (end)
        return;
    if (m_clip->isComplete() || m_skill->isBreak)
        return finish();
    const int before = m_clip->currentFrame();
    m_clip->enterPlayF();
    for (int frame = before + 1; frame <= m_clip->currentFrame() && !m_skill->isBreak; ++frame)
        if (isAmong(frame, m_skill->Ani_hurtFrame)) {
            strike();
            if (end) // The fight is over.
                return;
        }
    if (m_behind)
        m_behind->enterPlayF();
}

void Fight_SkillAni::strike()
{
    const Ref<Fight_SkillAni> kept = this;
    const Made<Fight_Action_SkillDefault> made = m_made;
    const Ref<Fight_Action_SkillDefault> skill = m_skill;
    for (const Value& target : std::vector(m_targets->items)) {
        if (skill->isBreak || !skill->Role)
            return;
        auto* one = target.as<Fight_Role>();
        if (skill->Type == SData_Skills::TypeSkill_Pure)
            made.call<&Fight_Action_SkillDefault::onPureTarF>(one);
        else
            made.call<&Fight_Action_SkillDefault::onAtkTarF>(one);
    }
}

void Fight_SkillAni::finish()
{
    const Ref<Fight_SkillAni> kept = this;
    if (m_skill->Ani_hurtFrame.isAbsent())
        strike();
    dispose(); // The skill ends with the last of its effects.
}
