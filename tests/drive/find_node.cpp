#include "drive/drive.h"

namespace {

bool matches(const DisplayObject& node, std::string_view part, int place)
{
    return part.starts_with('#') ? place == Value(part.substr(1)).integer() - 1 : node.name == part;
}

// The search goes from the last child to the first, so that the topmost is found first.
Ref<DisplayObject> search(
    const Ref<DisplayObject>& node, int place, const std::string& path, bool isStart, bool mayHide)
{
    if (!mayHide && !node->visible())
        return nullptr;
    const auto* container = dynamic_cast<Container*>(node.get());
    const std::size_t cut = path.find('/');
    if (matches(*node, path.substr(0, cut), place)) {
        if (cut == path.npos)
            return node;
        for (int index = container ? container->numChildren() - 1 : -1; index >= 0; --index)
            if (const auto found = search(container->getChildAt(index), index, path.substr(cut + 1), false, mayHide))
                return found;
    }
    for (int index = container && isStart ? container->numChildren() - 1 : -1; index >= 0; --index)
        if (const auto found = search(container->getChildAt(index), index, path, true, mayHide))
            return found;
    return nullptr;
}

std::string nameOf(const DisplayObject& node)
{
    if (!node.name.isEmpty())
        return node.name.string();
    return "#"
        + std::to_string(node.parent() ? node.parent()->getChildIndex(const_cast<DisplayObject*>(&node)) + 1 : 0);
}

} // namespace

std::string pathOf(const DisplayObject& node)
{
    const Ref<Container> parent = node.parent();
    return parent && parent->parent() ? pathOf(*parent) + "/" + nameOf(node) : nameOf(node);
}

Ref<DisplayObject> findNode(const std::string& path)
{
    const Screen& screen = Screen::current();
    for (const bool mayHide : { false, true })
        for (const Ref<Stage>& stage : { screen.typing, screen.classic, screen.gpu ? screen.gpu->stage : nullptr })
            if (stage)
                if (const Ref<DisplayObject> found = search(stage, -1, path, true, mayHide))
                    return found;
    return nullptr;
}
