#include "ui/Tools/LayoutFit.h"

#include "shell/Config.h"
#include "ui/Tools/Tool_SpriteUtils.h"

StageAxis::StageAxis(double design, const char* visible, double Rectangle::*start, double Rectangle::*size,
    Get position, Set setPosition, Get scale, Set setScale)
    : design(design),
      visible(Config::stageScaleInfo[visible].number()),
      m_start(start),
      m_size(size),
      m_position(position),
      m_setPosition(setPosition),
      m_scale(scale),
      m_setScale(setScale)
{
}

StageAxis StageAxis::horizontal()
{
    return { double(Config::stageW), "屏幕w", &Rectangle::x, &Rectangle::width, &DisplayObject::x, &DisplayObject::x,
        &DisplayObject::scaleX, &DisplayObject::scaleX };
}

StageAxis StageAxis::vertical()
{
    return { double(Config::stageH), "屏幕h", &Rectangle::y, &Rectangle::height, &DisplayObject::y, &DisplayObject::y,
        &DisplayObject::scaleY, &DisplayObject::scaleY };
}

StageAxis::Anchor StageAxis::anchorFor(const Rectangle& box) const
{
    constexpr double margin = 50;
    const bool isNearStart = start(box)<margin, isNearEnd = end(box)> design - margin;
    return isNearStart == isNearEnd ? Anchor::Middle : isNearStart ? Anchor::Start : Anchor::End;
}

StageAxis::Anchor StageAxis::anchorNamed(const Text& letter) const
{
    const bool isHorizontal = m_start == &Rectangle::x;
    if (letter == (isHorizontal ? "左" : "上"))
        return Anchor::Start;
    if (letter == (isHorizontal ? "右" : "下"))
        return Anchor::End;
    return letter == "中" || !isHorizontal ? Anchor::Middle : Anchor::None;
}

double StageAxis::place(const Rectangle& box, Anchor anchor, double newSize) const
{
    switch (anchor) {
    case Anchor::Start:
        return start(box) * share();
    case Anchor::End:
        return visible - (design - end(box)) * share() - newSize;
    default:
        return visible / 2 + (middle(box) - design / 2) * share() - newSize / 2;
    }
}

bool LayoutFit::isFat()
{
    const StageAxis x = StageAxis::horizontal(), y = StageAxis::vertical();
    return x.visible / y.visible >= x.design / y.design;
}

LayoutFit::LayoutFit(const Ref<Container>& layout, const Value& record) : m_layout(layout)
{
    const auto* entries = record.as<Map>();
    if (!entries)
        return;
    for (const auto& [key, entry] : *entries) {
        const Text name = key.toText();
        if (name.startsWith("合并")) {
            Group group{ .entry = entry, .members = {} };
            if (const auto* names = entry["包含"].as<List>())
                for (const Value& member : names->items) {
                    m_grouped.push_back(member.toText());
                    if (const Ref<DisplayObject> child = layout->getChildByName(member.toText()))
                        group.members.emplace_back(group.count, child);
                    ++group.count;
                }
            groups.push_back(std::move(group));
        } else if (entry["类型"] == "关联") {
            Link link{ name, entry, layout->getChildByName(name), layout->getChildByName(entry["tar"].text()) };
            if (link.child && link.target) {
                const Text way = entry["关联方式"].text();
                link.x = offset(horizontal, link, way.charAt(0));
                link.y = offset(vertical, link, way.charAt(1));
            }
            links.push_back(std::move(link));
        }
    }
}

bool LayoutFit::isGrouped(const Text& name) const { return std::ranges::find(m_grouped, name) != m_grouped.end(); }
bool LayoutFit::isLinked(const Text& name) const { return std::ranges::find(links, name, &Link::name) != links.end(); }

Rectangle LayoutFit::boundsOf(const Ref<DisplayObject>& child) const
{
    return Tool_SpriteUtils::getBounds(child, m_layout);
}

Rectangle LayoutFit::boundsOf(const Group& group) const
{
    Bounds bounds;
    for (const auto& [number, member] : group.members)
        bounds.add(boundsOf(member));
    return bounds.rectangle();
}

void LayoutFit::move(const Group& group, const Rectangle& box, const Point& place, double scale) const
{
    for (const auto& [number, member] : group.members) {
        const Rectangle own = boundsOf(member);
        for (const auto& [axis, start] : { std::pair(&horizontal, place.x), { &vertical, place.y } }) {
            const double inside = axis->start(own) - axis->start(box);
            axis->position(*member, axis->position(*member) + start - axis->start(box) - inside * (1 - scale));
            axis->grow(*member, scale);
        }
    }
}

// The two origins count when no way is given.
double LayoutFit::offset(const StageAxis& axis, const Link& link, const Text& way) const
{
    const Rectangle child = boundsOf(link.child), target = boundsOf(link.target);
    switch (way.isEmpty() ? StageAxis::Anchor::Start : axis.anchorNamed(way)) {
    case StageAxis::Anchor::End:
        return axis.end(child) - axis.end(target);
    case StageAxis::Anchor::Middle:
        return axis.middle(child) - axis.middle(target);
    default:
        return axis.position(*link.child) - axis.position(*link.target);
    }
}

void LayoutFit::follow(const StageAxis& axis, const Link& link, const Text& way, double offset) const
{
    const Rectangle child = boundsOf(link.child), target = boundsOf(link.target);
    double place = axis.position(*link.target) + offset;
    if (!way.isEmpty() && axis.anchorNamed(way) == StageAxis::Anchor::End)
        place = axis.position(*link.child) + axis.end(target) + offset - axis.end(child);
    else if (!way.isEmpty() && axis.anchorNamed(way) == StageAxis::Anchor::Middle)
        place = axis.middle(target) - axis.size(child) / 2 + offset;
    axis.position(*link.child, place);
}

void LayoutFit::follow(const Link& link, double scale) const
{
    horizontal.grow(*link.child, scale);
    vertical.grow(*link.child, scale);
    const Text way = link.entry["关联方式"].text();
    follow(horizontal, link, way.charAt(0), link.x * scale);
    follow(vertical, link, way.charAt(1), link.y * scale);
}

void forceBox(Rectangle& box, const Value& numbers)
{
    double* sides[] = { &box.x, &box.y, &box.width, &box.height };
    if (const auto* list = numbers.as<List>())
        for (int index = 0; index < std::min(list->length(), 4); ++index)
            if (!list->at(index).isAbsent())
                *sides[index] = list->at(index).number();
}
