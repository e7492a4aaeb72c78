/*
 * Flies a skill's clip in a straight line from the user to the point where the target stood at
 * launch, then reports the hit to the skill. Without a clip the hit comes at once, still inside
 * construct.
 */
#include "Games/Fights/Stage/Fight_FlyObject.h"

#include "Games/Fights/Stage/ViewClass_FightMain.h"
#include "shell/warn.h"

#include <cmath>

REFLECT(Fight_FlyObject, Fight_Flying);

void Fight_FlyObject::construct(const Value& skill, Fight_Role* target)
{
    begin(skill);
    m_target = target;
    if (!takeClip(m_skill->Fly_swf, m_skill->Fly_url)) {
        if (m_skill->Fly_url) // Lightning needs no clip.
            warn({ m_skill->Fly_url + "：飞行没有动画" });
        return arrive();
    }
    m_clip->loop(true);
    const int way = m_user->camp == 1 ? 1 : -1;
    endx = toInt32(target->Role_x);
    endy = toInt32(target->Role_z - target->RoleHeight / 2.0);
    x(m_user->Role_x + way * m_skill->Fly_x0);
    y(m_user->Role_z + m_skill->Fly_y0);
    scaleX(way);
    m_speedX = way * m_skill->Fly_spd;
    // The height is shared among the frames that the distance takes: 300 across at speed 10 is 30
    // frames, so 60 down means 2 a frame.
    m_speedY = (endy - y()) / (std::abs(target->Role_x - m_user->Role_x) / m_skill->Fly_spd);
    const double tilt = std::abs(std::atan((endy - y()) / (endx - x())));
    rotation((y() < endy) == (way > 0) ? tilt : -tilt);
    m_view->addFlyObject(this);
}

void Fight_FlyObject::enterF()
{
    if (end)
        return;
    m_clip->enterPlayF();
    if (m_speedY != 0) {
        y(y() + m_speedY);
        // The product is at least 0 once the end is reached or passed, whichever way it flies.
        if ((y() - endy) * m_speedY >= 0) {
            y(endy);
            m_speedY = 0;
        }
    }
    x(x() + m_speedX);
    if ((x() - endx) * m_speedX >= 0)
        arrive();
}

void Fight_FlyObject::arrive()
{
    const Ref<Fight_FlyObject> kept = this;
    // The skill must hear of the hit before dispose lets go of it.
    m_made.call<&Fight_Action_SkillDefault::onAtkTarF>(m_target.get());
    m_target = nullptr;
    dispose();
}
