#include "Games/Fights/Actions/Fight_Action_SkillAniController.h"

#include "Games/Fights/Actions/Fight_Action_SkillDefault.h"
#include "Games/Fights/Fight.h"
#include "Games/Models/records.h"
#include "StaticDatas/SData_Skills.h"

REFLECT(Fight_Action_SkillAniController, Object, resetF, enterF, onEndByFource);

static constexpr double walkFrames = 2.1; // 0.07 seconds

void Fight_Action_SkillAniController::construct(Fight_Action_SkillDefault* skill)
{
    m_skill = skill;
    m_role = skill->Role;
}

void Fight_Action_SkillAniController::destroyF()
{
    m_skill = nullptr;
    m_role = nullptr;
    retire();
}

void Fight_Action_SkillAniController::resetF()
{
    m_step = Step::None;
    m_isEnding = false;
    m_startX = toInt32(m_role->Role_x);
    m_startZ = toInt32(m_role->Role_z);
    m_struck.clear();
    next();
}

void Fight_Action_SkillAniController::next()
{
    switch (m_step) {
    case Step::None:
        return approach();
    case Step::接近:
        return act();
    case Step::动作:
        return goBack();
    case Step::退回:
        return finish();
    case Step::结束:
        return;
    }
}

void Fight_Action_SkillAniController::approach()
{
    m_step = Step::接近;
    if (m_skill->needClose == 0 || !m_role->nowTars || m_role->nowTars->length() == 0)
        return next();
    if (m_skill->TypeArea == SData_Skills::TypeArea_Radom && m_skill->Dic_Values["攻击人数"] == 1)
        m_role->nowTars = m_skill->self().call<&Fight_Action_SkillDefault::onGetRandomTars>(m_role->nowTars);
    const Fight_Role* nearest = nullptr;
    for (const Value& one : m_role->nowTars->items)
        if (const auto* target = one.as<Fight_Role>(); target && (!nearest || target->Position < nearest->Position))
            nearest = target;
    if (!nearest)
        return next();
    const int distance = nearest->RoleWidth + m_skill->needClose;
    walkTo(nearest->Role_x + (m_role->camp == 1 ? -distance : distance), nearest->Role_z, "前进");
}

void Fight_Action_SkillAniController::act()
{
    m_step = Step::动作;
    m_sounded.clear();
    m_skill->onChangeRoleMcByURL();
    m_role->fight->stage().onSkillStart(*m_skill);
}

void Fight_Action_SkillAniController::goBack()
{
    m_step = Step::退回;
    if (m_skill->needClose == 0)
        return next();
    walkTo(m_startX, m_startZ, "后退");
}

void Fight_Action_SkillAniController::finish()
{
    m_step = Step::结束;
    m_role->Role_x = m_startX;
    m_role->Role_z = m_startZ;
    const Made<Fight_Action_SkillDefault> skill = m_skill->self();
    const bool flies = m_skill->TypeAni != SData_Skills::TypeAni_Nor;
    m_role->changeRoleFlag("站立");
    if (flies)
        skill.call<&Fight_Action_SkillDefault::onWaiteFlyEndF>();
    else
        skill.call<&Fight_Action_SkillDefault::onAniEndF>();
}

void Fight_Action_SkillAniController::onEndByFource()
{
    if (m_step != Step::结束 && m_step != Step::退回)
        m_isEnding = true;
}

bool Fight_Action_SkillAniController::isCut() const { return m_isEnding || m_skill->isBreak; }

void Fight_Action_SkillAniController::enterF()
{
    const Ref<Fight_Action_SkillAniController> kept = this;
    if (std::exchange(m_isEnding, false)) {
        m_step = Step::动作;
        return next();
    }
    if (m_step == Step::接近 || m_step == Step::退回)
        walk();
    else if (m_step == Step::动作 && m_role->figure->hasClip())
        playAct();
    else if (m_step == Step::动作)
        strikeWithoutFigure();
}

// Walking

void Fight_Action_SkillAniController::walkTo(double x, double z, const char* clip)
{
    m_endX = toInt32(x);
    m_endZ = toInt32(z);
    m_speedX = (m_endX - m_role->Role_x) / walkFrames;
    m_speedZ = (m_endZ - m_role->Role_z) / walkFrames;
    m_role->figure->show(m_role->row()["Action"][clip]["url"].text(), m_skill->swf);
    if (!m_role->figure->hasClip()) {
        m_role->Role_x = m_endX;
        m_role->Role_z = m_endZ;
        next();
    }
}

static double moved(double from, double speed, double end)
{
    return speed > 0 ? std::min(from + speed, end) : speed < 0 ? std::max(from + speed, end) : end;
}

void Fight_Action_SkillAniController::walk()
{
    FightFigure& figure = *m_role->figure;
    if (figure.frame() < 1 && !figure.isComplete())
        return figure.step();
    m_role->Role_x = moved(m_role->Role_x, m_speedX, m_endX);
    m_role->Role_z = moved(m_role->Role_z, m_speedZ, m_endZ);
    if (m_role->Role_x == m_endX && m_role->Role_z == m_endZ) {
        if (figure.isComplete())
            return next();
        return figure.frame() < 3 ? figure.stepTo(3) : figure.step();
    }
    figure.step();
    if (figure.frame() >= 3 || figure.isComplete()) { // The steps are done; so must be the way.
        m_role->Role_x = m_endX;
        m_role->Role_z = m_endZ;
    }
}

// The blow

void Fight_Action_SkillAniController::playAct()
{
    const Ref<FightFigure> figure = m_role->figure;
    const int last = figure->frame();
    if (figure->isComplete()) {
        if (m_skill->Arr_AtkFrame)
            strike(last, figure->frames());
        else
            m_skill->self().call<&Fight_Action_SkillDefault::checkAtkF>();
        return next();
    }
    if (isAmong(last, m_skill->soundFrame) && m_skill->soundName && m_sounded.insert(last).second)
        m_role->fight->stage().playSound(m_skill->soundName);
    figure->step();
    if (m_skill->Arr_AtkFrame)
        strike(last, figure->frame() - 1);
    if (m_skill->isBreak)
        next();
}

void Fight_Action_SkillAniController::strike(int from, int to)
{
    for (const Value& frame : std::vector(m_skill->Arr_AtkFrame->items)) {
        if (frame.number() < from || frame.number() > to || isCut() || !m_struck.insert(frame.integer()).second)
            continue;
        m_skill->self().call<&Fight_Action_SkillDefault::checkAtkF>();
    }
}

void Fight_Action_SkillAniController::strikeWithoutFigure()
{
    for (int strikes = m_skill->Arr_AtkFrame ? m_skill->Arr_AtkFrame->length() : 1; strikes > 0 && !isCut(); --strikes)
        m_skill->self().call<&Fight_Action_SkillDefault::checkAtkF>();
    m_isEnding = false;
    next();
}
