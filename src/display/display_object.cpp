#include "display/display_object.h"

#include "display/blend_mode.h"
#include "display/container.h"
#include "display/filter.h"
#include "display/painter.h"
#include "display/quad.h"
#include "display/stage.h"

#include <numbers>

REFLECT(DisplayObject, EventDispatcher, x, y, pivotX, pivotY, scaleX, scaleY, scale, rotation, skewX, skewY,
    transformationMatrix, width, height, alpha, visible, touchable, color, blendMode, filter, mask, maskInverted,
    readonly(parent), readonly(root), readonly(stage), removeFromParent, getBounds, localToGlobal, globalToLocal,
    hitTest, name, classLink, data);

namespace {

double normalized(double angle) // Angles within half a turn read back as written.
{
    return std::abs(angle) <= std::numbers::pi ? angle : std::remainder(angle, 2 * std::numbers::pi);
}

double signOf(double scale, double otherwise) { return scale < 0 ? -1 : scale > 0 ? 1 : otherwise; }

} // namespace

static std::vector<DisplayObject*> frameListeners;

DisplayObject::DisplayObject() = default;

DisplayObject::~DisplayObject()
{
    std::erase(frameListeners, this);
    if (m_mask)
        --m_mask->m_maskedCount;
}

void DisplayObject::addEventListener(const Text& type, const Function& listener)
{
    EventDispatcher::addEventListener(type, listener);
    if (type == Event::ENTER_FRAME && std::ranges::find(frameListeners, this) == frameListeners.end())
        frameListeners.push_back(this);
}

void DisplayObject::enterFrame(const DisplayObject& root)
{
    std::erase_if(frameListeners, [](const auto* object) { return !object->hasEventListener(Event::ENTER_FRAME); });
    const std::vector<Ref<DisplayObject>> listeners(frameListeners.begin(), frameListeners.end());
    for (const Ref<DisplayObject>& listener : listeners)
        if (listener->root() == &root)
            listener->dispatchEventWith(Event::ENTER_FRAME);
}

void DisplayObject::move(double& property, double value)
{
    if (property == value || std::isnan(value))
        return;
    property = value;
    m_isMatrixOld = true;
    requireRedraw();
}

void DisplayObject::x(double value) { move(m_x, value); }
void DisplayObject::y(double value) { move(m_y, value); }
void DisplayObject::pivotX(double value) { move(m_pivotX, value); }
void DisplayObject::pivotY(double value) { move(m_pivotY, value); }
void DisplayObject::rotation(double value) { move(m_rotation, normalized(value)); }
void DisplayObject::skewX(double value) { move(m_skewX, normalized(value)); }
void DisplayObject::skewY(double value) { move(m_skewY, normalized(value)); }

void DisplayObject::scaleX(double value)
{
    m_mirrorX = signOf(value, m_mirrorX);
    move(m_scaleX, value);
}

void DisplayObject::scaleY(double value)
{
    m_mirrorY = signOf(value, m_mirrorY);
    move(m_scaleY, value);
}

void DisplayObject::scale(double value)
{
    scaleX(value);
    scaleY(value);
}

void DisplayObject::place(double x, double y, double scaleX, double scaleY, double skewX, double skewY)
{
    DisplayObject::x(x);
    DisplayObject::y(y);
    DisplayObject::scaleX(scaleX);
    DisplayObject::scaleY(scaleY);
    DisplayObject::skewX(skewX);
    DisplayObject::skewY(skewY);
}

const Matrix& DisplayObject::matrix() const
{
    if (!std::exchange(m_isMatrixOld, false))
        return m_matrix;
    const double x = m_rotation + m_skewY, y = m_rotation + m_skewX; // The directions of the two axes.
    if (x == 0 && y == 0) {
        m_matrix = { m_scaleX, 0, 0, m_scaleY, 0, 0 };
    } else {
        const double cosine = std::cos(x), sine = std::sin(x);
        const double cosineY = y == x ? cosine : std::cos(y), sineY = y == x ? sine : std::sin(y);
        m_matrix = { m_scaleX * cosine, m_scaleX * sine, -m_scaleY * sineY, m_scaleY * cosineY, 0, 0 };
    }
    m_matrix.tx = m_x - m_matrix.a * m_pivotX - m_matrix.c * m_pivotY;
    m_matrix.ty = m_y - m_matrix.b * m_pivotX - m_matrix.d * m_pivotY;
    return m_matrix;
}

void DisplayObject::transformationMatrix(const Matrix& matrix)
{
    pivotX(0);
    pivotY(0);
    x(matrix.tx);
    y(matrix.ty);
    if (matrix.isUpright()) {
        rotation(0);
        skewX(0);
        skewY(0);
        scaleX(matrix.a);
        scaleY(matrix.d);
        return;
    }
    double directionX = std::atan2(matrix.b, matrix.a), directionY = std::atan2(-matrix.c, matrix.d);
    if (matrix.a == 0 && matrix.b == 0)
        directionX = directionY;
    if (matrix.c == 0 && matrix.d == 0)
        directionY = directionX;
    const bool isTurned = std::abs(directionX - directionY) < 1e-9;
    rotation(isTurned ? directionX : 0);
    skewY(isTurned ? 0 : directionX);
    skewX(isTurned ? 0 : directionY);
    scaleX(std::hypot(matrix.a, matrix.b));
    scaleY(std::hypot(matrix.c, matrix.d));
}

double DisplayObject::width() const
{
    Bounds bounds;
    addBounds(bounds, matrix());
    return bounds.rectangle().width;
}

double DisplayObject::height() const
{
    Bounds bounds;
    addBounds(bounds, matrix());
    return bounds.rectangle().height;
}

// The extent grows evenly with the scale, from what the other axis alone spans when the object is turned.
double DisplayObject::scaleFor(double size, double& scale, double Rectangle::*extent)
{
    const double old = scale;
    const auto extentAt = [&](double tried) {
        scale = tried;
        m_isMatrixOld = true;
        Bounds bounds;
        addBounds(bounds, matrix());
        return bounds.rectangle().*extent;
    };
    const double one = extentAt(1);
    const double none = matrix().isUpright() ? 0 : extentAt(0);
    scale = old;
    m_isMatrixOld = true;
    if (!(one > 0) || !std::isfinite(one))
        return old;
    return one > none && size >= none ? (size - none) / (one - none) : size / one;
}

void DisplayObject::width(double value)
{
    const double mirror = m_mirrorX;
    scaleX(scaleFor(value, m_scaleX, &Rectangle::width) * mirror);
    m_mirrorX = mirror; // A negative size mirrors only until the next one is written.
}

void DisplayObject::height(double value)
{
    const double mirror = m_mirrorY;
    scaleY(scaleFor(value, m_scaleY, &Rectangle::height) * mirror);
    m_mirrorY = mirror;
}

void DisplayObject::alpha(double value) { move(m_alpha, std::clamp(value, 0.0, 1.0)); }

void DisplayObject::visible(bool value)
{
    if (m_isVisible != value)
        requireRedraw();
    m_isVisible = value;
}

void DisplayObject::touchable(bool value) { m_isTouchable = value; }

Text DisplayObject::blendMode() const { return m_blendMode ? m_blendMode->name : Text("auto"); }

void DisplayObject::blendMode(const Text& name)
{
    const BlendMode* mode = name == "auto" ? nullptr : BlendMode::named(name);
    if (!mode && name != "auto")
        throw Error("there is no blend mode " + name.string());
    if (std::exchange(m_blendMode, mode) != mode)
        requireRedraw();
}

Ref<Filter> DisplayObject::filter() const { return m_filter; }

void DisplayObject::filter(const Ref<Filter>& filter)
{
    if (m_filter != filter)
        requireRedraw();
    m_filter = filter;
}

Ref<DisplayObject> DisplayObject::mask() const { return m_mask; }

void DisplayObject::mask(const Ref<DisplayObject>& mask)
{
    if (mask)
        ++mask->m_maskedCount;
    if (m_mask)
        --m_mask->m_maskedCount;
    m_mask = mask;
    requireRedraw();
}

void DisplayObject::maskInverted(bool value)
{
    m_isMaskInverted = value;
    requireRedraw();
}

Ref<Container> DisplayObject::parent() const { return m_parent; }

Ref<DisplayObject> DisplayObject::root() const
{
    auto* top = const_cast<DisplayObject*>(this);
    while (top->m_parent)
        top = top->m_parent;
    return top;
}

Ref<Stage> DisplayObject::stage() const { return dynamic_cast<Stage*>(root().get()); }

EventDispatcher* DisplayObject::bubblesTo() const { return m_parent; }

void DisplayObject::removeFromParent(bool dispose)
{
    const Ref<DisplayObject> kept = this;
    if (m_parent)
        m_parent->removeChild(kept, dispose);
    else if (dispose)
        this->dispose();
}

void DisplayObject::dispose()
{
    const Ref<DisplayObject> kept = this;
    removeFromParent();
    removeEventListeners();
    mask(nullptr);
    filter(nullptr);
}

Matrix DisplayObject::matrixTo(const DisplayObject* space) const
{
    const auto toRoot = [](const DisplayObject* object) {
        Matrix matrix;
        for (; object && object->m_parent; object = object->m_parent)
            matrix = object->matrix() * matrix;
        return matrix;
    };
    if (space == this)
        return {};
    if (space && space == m_parent)
        return matrix();
    return space ? toRoot(space).inverse() * toRoot(this) : toRoot(this);
}

Rectangle DisplayObject::getBounds(const DisplayObject* space) const
{
    Bounds bounds;
    addBounds(bounds, matrixTo(space));
    return bounds.rectangle();
}

Point DisplayObject::localToGlobal(const Point& point) const { return matrixTo(nullptr) * point; }
Point DisplayObject::globalToLocal(const Point& point) const { return matrixTo(nullptr).inverse() * point; }

// The way from an object's coordinates to those of its mask.
static Matrix toMask(const DisplayObject& object, const DisplayObject& mask)
{
    return mask.root() == object.root() ? object.matrixTo(&mask) : mask.matrix().inverse();
}

bool DisplayObject::isUnderMask(const Point& local)
{
    if (!m_mask)
        return true;
    const Matrix place = toMask(*this, *m_mask);
    Bounds bounds;
    m_mask->addBounds(bounds, {});
    const bool isOnMask = place.determinant() != 0 && bounds.rectangle().contains(place * local);
    return isOnMask != m_isMaskInverted;
}

DisplayObject* DisplayObject::hitTest(const Point& local)
{
    if (!visible() || !touchable() || isMask() || !isUnderMask(local))
        return nullptr;
    Bounds bounds;
    addBounds(bounds, {});
    return bounds.rectangle().contains(local) ? this : nullptr;
}

void DisplayObject::render(Painter& painter)
{
    if (m_isVisible && m_alpha > 0 && m_scaleX != 0 && m_scaleY != 0 && m_maskedCount == 0)
        render(painter, matrix());
}

void DisplayObject::render(Painter& painter, const Matrix& placement)
{
    const Painter::State outer = painter.state;
    painter.state.matrix = outer.matrix * placement;
    painter.state.alpha *= m_alpha;
    if (m_blendMode)
        painter.state.blend = m_blendMode;
    const auto drawAll = [&] { m_mask ? renderMasked(painter) : draw(painter); };
    if (m_filter && !m_mask && takesGrey() && m_filter->isGrey()) { // It shares its call with others.
        painter.state.isGrey = true;
        draw(painter);
    } else if (!m_filter) {
        drawAll();
    } else {
        Bounds bounds;
        addBounds(bounds, {});
        if (painter.beginLayer(bounds.rectangle(), *m_filter)) {
            drawAll();
            painter.endLayer();
        }
    }
    painter.state = outer;
}

void DisplayObject::renderMasked(Painter& painter)
{
    const Painter::State own = painter.state;
    painter.state.matrix = own.matrix * toMask(*this, *m_mask).inverse();
    const auto* quad = dynamic_cast<Quad*>(m_mask.get());
    const auto* image = dynamic_cast<const Image*>(quad);
    const bool isBox
        = quad && !m_isMaskInverted && painter.state.matrix.isUpright() && !(image && image->maskThreshold > 0);
    if (isBox) {
        painter.pushClip(quad->box());
    } else {
        painter.beginMask(m_isMaskInverted);
        painter.state.alpha = 1;
        m_mask->draw(painter);
        painter.useMask();
    }
    painter.state = own;
    draw(painter);
    isBox ? painter.popClip() : painter.popMask();
}
