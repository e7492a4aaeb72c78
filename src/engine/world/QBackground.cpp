#include "engine/world/QBackground.h"

REFLECT(QBackground, PulsingSprite, updateX, updateCameraX, updateYScale, updateY, resize, floorScale, minW, minBg);

void QBackground::construct()
{
    touchable(false);
    PulsingSprite::addChildAt(m_inner, 0);
}

std::vector<Ref<QWorldBackground>> QBackground::layers() const
{
    std::vector<Ref<QWorldBackground>> all;
    for (const Ref<DisplayObject>& child : m_inner->children())
        if (auto* layer = dynamic_cast<QWorldBackground*>(child.get()))
            all.emplace_back(layer);
    return all;
}

void QBackground::updateX(double offset)
{
    for (const Ref<QWorldBackground>& layer : layers())
        layer->updateX(offset / scaleX());
}

void QBackground::updateCameraX(double zoom, double offset)
{
    for (const Ref<QWorldBackground>& layer : layers())
        layer->updateCameraX(zoom, offset / scaleX());
}

void QBackground::updateYScale(double zoomedOut, double risen)
{
    for (const Ref<QWorldBackground>& layer : layers())
        layer->updateYScale(zoomedOut, risen);
}

double QBackground::resize(
    double width, double height, double floorWidth, double factor, double step, double screenWidth)
{
    minW = std::numeric_limits<double>::quiet_NaN();
    floorScale = 0;
    for (const Ref<QWorldBackground>& layer : layers()) {
        layer->resize(width / scaleX(), height / scaleY(), floorWidth, factor);
        if (layer->name.contains("floor"))
            floorScale = factor;
        factor += step;
        const double own = layer->getMoveWidth();
        if (std::isnan(minW) || (own < minW && !(own < screenWidth))) {
            minW = own;
            minBg = layer;
        }
    }
    return factor;
}
