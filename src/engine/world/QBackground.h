// The layers of a scene that lie behind or before all sprites. Whoever speaks of its place or its children means those
// of a container inside it; its own place serves a short zoom.

#pragma once

#include "engine/world/PulsingSprite.h"
#include "engine/world/QWorldBackground.h"

class QBackground final : public PulsingSprite {
public:
    void construct();

    // Where the camera stands and how it zooms, for all layers.
    void updateX(double offset);
    void updateCameraX(double zoom, double offset);
    void updateYScale(double zoomedOut, double risen);
    void updateY(double, double) { }
    // The layers' sizes. Each one gets a larger share of the camera's rise than the one behind it; gives the next
    // share.
    double resize(double width, double height, double floorWidth, double factor = 0, double step = 0.1,
        double screenWidth = std::numeric_limits<double>::quiet_NaN());
    std::vector<Ref<QWorldBackground>> layers() const; // From the back.

    double floorScale = 0; // The share of the layer with the floor.
    double minW = std::numeric_limits<double>::quiet_NaN(); // The narrowest layer's width,
    Ref<QWorldBackground> minBg; // and that layer.

    using PulsingSprite::scaleX;
    using PulsingSprite::scaleY;
    using PulsingSprite::x;
    using PulsingSprite::y;
    double x() const override { return m_inner->x(); }
    void x(double x) override { m_inner->x(x); }
    double y() const override { return m_inner->y(); }
    void y(double y) override { m_inner->y(y); }
    double scaleX() const override { return m_inner->scaleX(); }
    void scaleX(double scale) override { m_inner->scaleX(scale); }
    double scaleY() const override { return m_inner->scaleY(); }
    void scaleY(double scale) override { m_inner->scaleY(scale); }
    int numChildren() const override { return m_inner->numChildren(); }
    Ref<DisplayObject> addChild(const Ref<DisplayObject>& child) override { return m_inner->addChild(child); }
    Ref<DisplayObject> addChildAt(const Ref<DisplayObject>& child, int index) override
    {
        return m_inner->addChildAt(child, index);
    }
    Ref<DisplayObject> removeChild(const Ref<DisplayObject>& child, bool dispose = false) override
    {
        return m_inner->removeChild(child, dispose);
    }
    Ref<DisplayObject> removeChildAt(int index, bool dispose = false) override
    {
        return m_inner->removeChildAt(index, dispose);
    }
    void removeChildren(int first = 0, int last = -1, bool dispose = false) override
    {
        m_inner->removeChildren(first, last, dispose);
    }
    Ref<DisplayObject> getChildAt(int index) const override { return m_inner->getChildAt(index); }
    Ref<DisplayObject> getChildByName(const Text& name) const override { return m_inner->getChildByName(name); }

private:
    Ref<Sprite> m_inner = make<Sprite>();
};

template <>
Class& classOf<QBackground>();
