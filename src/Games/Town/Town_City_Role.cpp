#include "Games/Town/Town_City_Role.h"

#include "Games/Models/figure_library.h"
#include "StaticDatas/tables.h"
#include "assets/MySourceManager.h"
#include "object/random.h"
#include "shell/Config.h"
#include "shell/Tool_ObjUtils.h"
#include "ui/MyView/MyMC.h"

REFLECT(
    Town_City_Role, Sprite, initF, onStandF, onGiveRoad, enterF, NetID, RoleID, isMoving, countStand, nowPoint, spd);

void Town_City_Role::construct(int netID, const Value& info)
{
    NetID = netID;
    RoleID = info["baseid"].integer();
    const Value look = SData_Faces::getInstance()->Dic[RoleID];
    m_skeleton = look["skel"].text();
    m_stand = look["Action"]["站立"]["url"].toText() + "_you";
    const Value walk = look["Action"]["移动"]["url"];
    m_walk = walk.isAbsent() ? Text("xingzou") : walk.text(); // Main heroes alone have an entry.
    spd = 30.0 / Config::playSpeedTrue;
    touchable(false); // What he walks past can be tapped.
    addChild(m_body);
}

void Town_City_Role::dispose()
{
    destroy(m_clip);
    Sprite::dispose();
    retire();
}

void Town_City_Role::initF(int point, double x, double y)
{
    nowPoint = point;
    this->x(x);
    this->y(y);
    onStandF();
}

void Town_City_Role::onStandF()
{
    isMoving = Stands;
    show(m_stand);
    countStand = static_cast<int>(Config::playSpeedTrue * (2 + Random::next() * 3));
}

void Town_City_Role::onGiveRoad(const Ref<List>& road)
{
    m_road = road;
    nextPoint();
}

void Town_City_Role::nextPoint()
{
    if (m_road->length() == 0)
        return onStandF();
    const Value next = m_road->shift();
    m_target = Point::fromValue(next);
    nowPoint = next["p"].integer();
    isMoving = Walks;
    show(m_walk);
    if (m_target.x != x())
        m_body->scaleX(m_target.x < x() ? -1 : 1);
}

static double approach(double from, double to, double most) { return from + std::clamp(to - from, -most, most); }

void Town_City_Role::enterF()
{
    if (m_clip)
        m_clip->enterPlayF();
    if (isMoving == Stands) {
        --countStand;
    } else if (isMoving == Arrived) {
        nextPoint();
    } else {
        x(approach(x(), m_target.x, spd));
        y(approach(y(), m_target.y, spd));
        if (x() == m_target.x && y() == m_target.y)
            isMoving = Arrived;
    }
}

void Town_City_Role::show(const Text& label)
{
    if (m_label == label)
        return;
    m_label = label;
    if (!m_clip) {
        constexpr double size = 0.7;
        m_clip = MyMC::onNewByMc(MySourceManager::getInstance()->getMcFromSwf(figureLibrary(RoleID), m_skeleton));
        if (!m_clip)
            return; // A hero without a picture walks unseen.
        m_clip->scale(size);
        m_clip->loop(true);
        m_body->addChildAt(m_clip, 0);
    }
    if (auto* clip = dynamic_cast<ISwfClip*>(m_clip->MC.get())) {
        clip->gotoAndPlay(label);
        clip->stop(); // The town steps it.
    }
}
