// An animated skeleton with a size of its own: that of the pose in which it was first measured, or last touched.

#pragma once

#include "display/skeleton/animated_skeleton.h"

class QSkeletonAnimation : public AnimatedSkeleton {
public:
    using DisplayObject::height;
    using DisplayObject::width;
    double width() const override;
    double height() const override;
    double xNum() const; // The upper left corner's x, seen from its place.
    double yNum() const;
    using DisplayObject::x;
    using DisplayObject::y;
    void x(double) override;
    void y(double) override;

    // The skeleton answers within the box around all that it shows, also when it is not touchable.
    DisplayObject* hitTest(const Point& local) override;

private:
    void measure() const;

    mutable Rectangle m_box;
    mutable bool m_isMeasured = false;
    mutable bool m_isPlaced = false; // The corner is that of the size.
};

template <>
Class& classOf<QSkeletonAnimation>();
