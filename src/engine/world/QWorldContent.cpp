#include "engine/world/QWorldContent.h"

#include "engine/world/QBackground.h"
#include "engine/world/QWorld.h"

REFLECT(QWorldContent, Sprite, superX, superY, shakeY, floorScale, readonly(floorOffset), cameraUpdate);

Ref<QWorld> QWorldContent::world() const { return dynamic_cast<QWorld*>(parent().get()); }

template <class Action>
static void forBackgrounds(const Container& content, const Action& action)
{
    const std::vector<Ref<DisplayObject>> all = content.children();
    for (auto child = all.rbegin(); child != all.rend(); ++child)
        if (auto* background = dynamic_cast<QBackground*>(child->get()))
            action(*background);
}

void QWorldContent::x(double value)
{
    if (value == x() || std::isnan(value))
        return;
    Sprite::x(value);
    const double offset = value / scaleX() - pivotX();
    forBackgrounds(*this, [&](QBackground& background) { background.updateX(offset); });
    dispatchEventWith(QWorld::EVENT_CAMERA_MOVE, false, Ref(this));
}

void QWorldContent::scaleX(double zoom)
{
    Sprite::scaleX(zoom);
    const double offset = x() / zoom - pivotX();
    forBackgrounds(*this, [&](QBackground& background) { background.updateCameraX(zoom, offset); });
}

void QWorldContent::y(double value)
{
    if (value == y() || std::isnan(value))
        return;
    Sprite::y(value);
    sinkFloors();
    dispatchEventWith(QWorld::EVENT_CAMERA_MOVE, false, Ref(this));
}

void QWorldContent::scaleY(double zoom)
{
    Sprite::scaleY(zoom);
    sinkFloors();
}

void QWorldContent::sinkFloors()
{
    const Ref<QWorld> shown = world();
    if (!shown)
        return;
    const double risen = std::max(y() - m_lowest, 0.0) / scaleY();
    const double room = shown->backgroundHeight() - shown->height(); // What of the stage the screen can't show.
    const double zoomedOut = std::max(1 - scaleY(), 0.0), share = room > 0 ? risen / room : 0;
    forBackgrounds(*this, [&](QBackground& background) { background.updateYScale(zoomedOut, share); });
    m_floorOffset = room > 0 ? risen * floorScale : 0; // Where no layer sinks, feet do not, either.
    placeFloors();
}

void QWorldContent::shakeY(double shake)
{
    m_shake = shake;
    placeFloors();
}

void QWorldContent::placeFloors()
{
    for (const Ref<DisplayObject>& child : std::vector(children()))
        if (!dynamic_cast<QBackground*>(child.get()) && child->name != "touchQuad")
            child->y(floorOffset());
}

// What joins lies where the floor is now.
Ref<DisplayObject> QWorldContent::addChildAt(const Ref<DisplayObject>& child, int index)
{
    const Ref<DisplayObject> added = Sprite::addChildAt(child, index);
    placeFloors();
    return added;
}

void QWorldContent::cameraUpdate(double, double, double, double down)
{
    if (std::exchange(m_lowest, down) != down)
        sinkFloors();
}
