/*
 * Measures the skeleton when its size or corner is first asked for and answers later questions
 * from the stored box. The box is kept unscaled and multiplied by the present scale on reading, so
 * scaling needs no new measuring. Moving makes only the corner stale, but the next measuring
 * renews both.
 */
#include "engine/movie/QSkeletonAnimation.h"

REFLECT(QSkeletonAnimation, AnimatedSkeleton, readonly(xNum), readonly(yNum));

void QSkeletonAnimation::measure() const
{
    Bounds bounds;
    addBounds(bounds, {});
    // With nothing to show the flags stay as they are, and the next question tries again.
    if (bounds.isNothing())
        return;
    m_box = bounds.rectangle();
    m_isMeasured = m_isPlaced = true;
}

double QSkeletonAnimation::width() const
{
    if (!m_isMeasured)
        measure();
    // A mirrored skeleton has a negative scaleX but still a positive width.
    return m_box.width * std::abs(scaleX());
}

double QSkeletonAnimation::height() const
{
    if (!m_isMeasured)
        measure();
    return m_box.height * scaleY();
}

double QSkeletonAnimation::xNum() const
{
    if (!m_isPlaced)
        measure();
    return m_box.x * scaleX();
}

double QSkeletonAnimation::yNum() const
{
    if (!m_isPlaced)
        measure();
    return m_box.y * scaleY();
}

void QSkeletonAnimation::x(double x)
{
    m_isPlaced = false;
    AnimatedSkeleton::x(x);
}

void QSkeletonAnimation::y(double y)
{
    m_isPlaced = false;
    AnimatedSkeleton::y(y);
}

DisplayObject* QSkeletonAnimation::hitTest(const Point& local)
{
    m_isMeasured = false;
    measure();
    return m_isMeasured && m_box.contains(local) ? this : nullptr;
}
