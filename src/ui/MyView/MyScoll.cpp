#include "ui/MyView/MyScoll.h"

#include "display/quad.h"
#include "ui/Tools/Tool_SpriteUtils.h"

REFLECT(MyScoll, Sprite, init, changeNow, autoRemove);

void MyScoll::construct(const Ref<Container>& bar)
{
    visible(false);
    const Ref<DisplayObject> track = bar ? bar->getChildByName("_区域") : nullptr;
    const Ref<Container> thumb = bar ? dynamic_cast<Container*>(bar->getChildByName("_滑块").get()) : nullptr;
    const Ref<DisplayObject> back = thumb ? thumb->getChildByName("_back") : nullptr;
    if (!track || !back)
        return;
    Tool_SpriteUtils::onAddchild_ChangeParent(this, bar);
    // A bar that was stretched on its screen has a longer track, but no stretched thumb.
    const double stretch = bar->scaleY();
    bar->scaleY(1);
    track->scaleY(track->scaleY() * stretch);
    m_track = track->height();
    m_thumb = thumb;
    m_back = back;
    m_grip = thumb->getChildByName("_up");
    m_shortest = back->height();

    const Ref<Sprite> clip = make<Sprite>();
    clip->x(thumb->x());
    bar->addChildAt(clip, bar->getChildIndex(thumb));
    clip->addChild(thumb);
    thumb->x(0);
    Tool_SpriteUtils::addRecMask(clip, Rectangle{ -5, 0, thumb->width() + 5, m_track });
}

void MyScoll::init(double distance, double extent)
{
    m_distance = m_thumb ? distance : 0;
    visible(m_distance != 0);
    if (m_distance == 0)
        return;
    const double share = std::min(extent / (distance + extent), 1.0);
    const double length = std::max(std::trunc(m_track * share), m_shortest);
    m_back->height(length);
    if (m_grip)
        m_grip->y(std::floor((length - m_grip->height()) / 2));
    m_travel = m_track - length;
    changeNow(0);
}

void MyScoll::changeNow(double position)
{
    if (m_distance != 0)
        m_thumb->y(m_travel * position / m_distance);
}

void MyScoll::autoRemove() { addEventListener(Event::REMOVED_FROM_STAGE, bind<&MyScoll::destroyF>(this)); }
