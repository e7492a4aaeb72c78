#include "display/container.h"

#include "display/painter.h"
#include "display/stage.h"
#include "object/finally.h"

REFLECT(Container, DisplayObject, readonly(numChildren), addChild, addChildAt, removeChild, removeChildAt,
    removeChildren, getChildAt, getChildByName, getChildIndex, setChildIndex, swapChildren, sortChildren, contains,
    touchGroup);
REFLECT(Sprite, Container);

Container::~Container()
{
    for (const Ref<DisplayObject>& child : m_children)
        child->m_parent = nullptr;
}

void Container::dispose()
{
    const Ref<Container> kept = this;
    while (!m_children.empty()) // The virtual methods may speak of other children.
        Container::removeChildAt(static_cast<int>(m_children.size()) - 1, true);
    DisplayObject::dispose();
}

// Tells the object and all that it holds that they came to the display or leave it. A listener may take some of them
// away meanwhile; those have heard of it then.
void Container::announce(DisplayObject& object, bool isAdded)
{
    const Ref<DisplayObject> kept = &object;
    const bool wasLeaving = std::exchange(object.m_isLeaving, !isAdded);
    const Finally restore([&] { object.m_isLeaving = wasLeaving; });
    object.dispatchEventWith(isAdded ? Event::ADDED_TO_STAGE : Event::REMOVED_FROM_STAGE);
    auto* container = dynamic_cast<Container*>(&object);
    if (!container || (isAdded && !container->stage()))
        return;
    const std::vector<Ref<DisplayObject>> children = container->m_children;
    for (const Ref<DisplayObject>& child : children)
        if (child->m_parent == container)
            announce(*child, isAdded);
}

void Container::put(const Ref<DisplayObject>& child, int index)
{
    m_children.insert(m_children.begin() + std::clamp(index, 0, static_cast<int>(m_children.size())), child);
    child->m_parent = this;
    requireRedraw();
}

Ref<DisplayObject> Container::addChild(const Ref<DisplayObject>& child) { return addChildAt(child, 0x7fffffff); }

Ref<DisplayObject> Container::addChildAt(const Ref<DisplayObject>& child, int index)
{
    const Ref<DisplayObject> kept = child;
    if (kept.get() == this
        || (dynamic_cast<Container*>(kept.operator->()) && static_cast<Container*>(kept.get())->contains(this)))
        throw Error("an object can't be put into itself");
    Container* former = kept->m_parent;
    const bool wasOnStage = static_cast<bool>(kept->stage());
    if (former) {
        std::erase(former->m_children, kept);
        kept->m_parent = nullptr;
    }
    put(kept, index);
    if (former == this)
        return kept;
    const bool isOnStage = static_cast<bool>(stage());
    if (wasOnStage && !isOnStage)
        announce(*kept, false);
    if (!wasOnStage || !isOnStage)
        kept->dispatchEventWith(Event::ADDED, true);
    if (!wasOnStage && isOnStage && kept->stage())
        announce(*kept, true);
    return kept;
}

Ref<DisplayObject> Container::removeChild(const Ref<DisplayObject>& child, bool dispose)
{
    const int index = Container::getChildIndex(child);
    return index < 0 ? nullptr : removeChildAt(index, dispose);
}

Ref<DisplayObject> Container::removeChildAt(int index, bool dispose)
{
    const Ref<DisplayObject> child = Container::getChildAt(index);
    if (!child)
        return nullptr;
    const Ref<Container> kept = this;
    if (!std::exchange(child->m_isLeaving, true)) { // A listener of the removal may remove it again.
        const Finally restore([&] { child->m_isLeaving = false; });
        child->dispatchEventWith(Event::REMOVED, true);
        if (stage())
            announce(*child, false);
    }
    if (child->m_parent == this) { // A listener may have moved it.
        std::erase(m_children, child);
        child->m_parent = nullptr;
        requireRedraw();
    }
    if (dispose)
        child->dispose();
    return child;
}

void Container::removeChildren(int first, int last, bool dispose)
{
    const int count = Container::numChildren();
    for (int index = last < 0 || last >= count ? count - 1 : last; index >= std::max(first, 0); --index)
        removeChildAt(index, dispose);
}

Ref<DisplayObject> Container::getChildAt(int index) const
{
    return index >= 0 && index < static_cast<int>(m_children.size()) ? m_children[index] : nullptr;
}

Ref<DisplayObject> Container::getChildByName(const Text& name) const
{
    for (const Ref<DisplayObject>& child : m_children)
        if (child->name == name)
            return child;
    return nullptr;
}

int Container::getChildIndex(const Ref<DisplayObject>& child) const
{
    const auto found = std::ranges::find(m_children, child);
    return found == m_children.end() ? -1 : static_cast<int>(found - m_children.begin());
}

void Container::setChildIndex(const Ref<DisplayObject>& child, int index)
{
    if (const Ref<DisplayObject> kept = child; std::erase(m_children, kept))
        put(kept, index);
}

void Container::swapChildren(const Ref<DisplayObject>& first, const Ref<DisplayObject>& second)
{
    const int a = Container::getChildIndex(first), b = Container::getChildIndex(second);
    if (a < 0 || b < 0)
        throw Error("only children can be swapped");
    std::swap(m_children[a], m_children[b]);
    requireRedraw();
}

void Container::sortChildren(const Function& order)
{
    std::vector<Ref<DisplayObject>> sorted = m_children;
    sortStably(sorted, [&](const auto& a, const auto& b) { return order(a, b).number() < 0; });
    setChildren(sorted);
}

bool Container::contains(const DisplayObject* object) const
{
    while (object && object != this)
        object = object->m_parent;
    return object;
}

void Container::setChildren(std::span<const Ref<DisplayObject>> children)
{
    if (std::ranges::equal(children, m_children))
        return;
    static std::vector<Ref<DisplayObject>> spare; // Clips come here on each frame: the memory goes round.
    std::vector<Ref<DisplayObject>> former = std::exchange(spare, {});
    former.assign(children.begin(), children.end());
    former.swap(m_children);
    for (const Ref<DisplayObject>& child : former)
        child->m_parent = nullptr;
    bool isTwice = false;
    for (const Ref<DisplayObject>& child : m_children) {
        isTwice |= child->m_parent == this;
        if (child->m_parent && child->m_parent != this)
            std::erase(child->m_parent->m_children, child);
        child->m_parent = this;
    }
    for (std::size_t index = 0; isTwice && index < m_children.size(); ++index)
        if (std::find(m_children.begin() + index + 1, m_children.end(), m_children[index]) != m_children.end())
            m_children.erase(m_children.begin() + index--);
    former.clear();
    spare = std::move(former);
    requireRedraw();
}

DisplayObject* Container::hitTest(const Point& local)
{
    if (!visible() || !touchable() || isMask() || !isUnderMask(local))
        return nullptr;
    for (std::size_t index = m_children.size(); index-- > 0;) {
        const Matrix& place = m_children[index]->matrix();
        if (place.determinant() == 0) // A flattened child has nothing to touch.
            continue;
        if (DisplayObject* hit = m_children[index]->hitTest(place.inverse() * local))
            return touchGroup ? this : hit;
    }
    return nullptr;
}

void Container::draw(Painter& painter)
{
    for (const Ref<DisplayObject>& child : m_children)
        child->render(painter);
}

void Container::addBounds(Bounds& bounds, const Matrix& matrix) const
{
    for (const Ref<DisplayObject>& child : m_children)
        child->addBounds(bounds, matrix * child->matrix());
}
