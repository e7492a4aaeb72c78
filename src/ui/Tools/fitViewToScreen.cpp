/*
 * Fits a layout's children to the visible part of the stage and changes sizes mainly where the
 * layout's metadata asks for it. fitViewToScreen checks whether there is anything to fit, reports
 * mistakes in the metadata and then runs a ScreenFit. Its three steps must keep their order:
 * groups, then single children, then links, which follow targets that have already been fitted.
 * The single children leave their scales in m_scales, where the links look them up.
 */
#include "ui/Tools/fitViewToScreen.h"

#include "assets/atlas/SwfSprite.h"
#include "object/console.h"
#include "shell/Config.h"
#include "shell/Tool_Function.h"
#include "shell/warn.h"
#include "ui/Tools/LayoutFit.h"

#include <unordered_map>

namespace {

using Anchor = StageAxis::Anchor;

// Holds the state of one run over one layout. The steps move the children themselves, even those
// marked const, so a second run would start from places already fitted.
class ScreenFit {
public:
    ScreenFit(const Ref<Container>& layout, const Value& record) : m_record(record), m_fit(layout, record) { }

    void fitGroups() const;
    void fitSingle(const Ref<DisplayObject>& child);
    void fitLinks() const;
    bool isGrouped(const Text& name) const { return m_fit.isGrouped(name); }

private:
    void spread(const LayoutFit::Group&, Rectangle& box, const StageAxis&) const;
    void scale(const Ref<DisplayObject>& child, const Value& entry, const Rectangle& box, const Anchor (&anchors)[2]);
    void stretch(const Ref<DisplayObject>& child, const Value& entry, const Rectangle& box);
    void squeezeBack(const Ref<DisplayObject>& child) const;

    Value m_record;
    LayoutFit m_fit;
    // These point into this object's own m_fit, so a copied ScreenFit would go on using the axes
    // of the first one.
    const StageAxis* const m_axes[2] = { &m_fit.horizontal, &m_fit.vertical };
    // Written by scale and stretch only. A target that was scaled with its group, or squeezed as a
    // back, therefore counts as unscaled for its links.
    std::unordered_map<const DisplayObject*, Point> m_scales; // Scales of what was scaled: across and down.
};

void ScreenFit::fitGroups() const
{
    for (const LayoutFit::Group& group : m_fit.groups) {
        if (group.members.empty())
            continue;
        const Value& entry = group.entry;
        Rectangle box = m_fit.boundsOf(group);
        const bool spreadsDown = static_cast<bool>(entry["间隔y"]), spreadsAcross = static_cast<bool>(entry["间隔x"]);
        // A count of 1 must not reach spread, which divides by the count less one.
        if (group.count > 1 && (spreadsDown || spreadsAcross)) {
            if (spreadsDown)
                spread(group, box, m_fit.vertical);
            if (spreadsAcross)
                spread(group, box, m_fit.horizontal);
            continue;
        }
        // 缩放 wins over "s", whatever its value is, as long as it counts as true. Without either,
        // the group moves but keeps its size.
        const double scale = entry["缩放"] ? m_fit.smallerShare()
            : entry["s"] == "x距离"        ? m_fit.horizontal.share()
            : entry["s"] == "y距离"        ? m_fit.vertical.share()
                                           : 1;
        double place[2];
        for (int index = 0; index < 2; ++index) {
            const StageAxis& axis = *m_axes[index];
            Anchor anchor = axis.anchorFor(box);
            // The later letter wins: 类型, by its character for this axis, over the entry's "x" or
            // "y", and both over the anchor from the position.
            for (const Text& letter : { entry[index ? "y" : "x"].text(), entry["类型"].text().charAt(index) })
                if (!letter.isEmpty())
                    anchor = axis.anchorNamed(letter);
            place[index] = axis.place(box, anchor, axis.size(box) * scale);
        }
        m_fit.move(group, box, { place[0], place[1] }, scale);
    }
}

// Spreads a group evenly over the room that it has now. The last member stands for all of them.
void ScreenFit::spread(const LayoutFit::Group& group, Rectangle& box, const StageAxis& axis) const
{
    // Room for 5 members of size 100 on a box from 0 to 1000 with a share of 0.8: first is 0, last
    // is 800, step is (800 - 100) / 4 = 175 and cell is 800 / 5 = 160.
    const int first = static_cast<int>(axis.start(box) * axis.share());
    const int last = static_cast<int>(axis.end(box) * axis.share());
    // Needs a group with members; fitGroups has skipped the empty ones.
    const double size = axis.size(m_fit.boundsOf(group.members.back().second));
    const int step = static_cast<int>((last - first - size) / (group.count - 1));
    const int cell = (last - first) / group.count;
    for (const auto& [number, member] : group.members) {
        // Places go by the member's number, not by its turn in the loop, so a number that is
        // absent leaves its gap. With a step of 175, number 4 lies at 700.
        if (step >= size) {
            axis.position(*member, first + number * step);
            continue;
        }
        // With room for 400 instead of 800, the step is 75 for a size of 100. The cell is then 80,
        // so each member shrinks to 0.8 and they lie 80 apart.
        const double scale = cell / size; // The members would overlap.
        member->scaleX(member->scaleX() * scale);
        member->scaleY(member->scaleY() * scale);
        axis.position(*member, first + number * cell);
        box.width *= scale;
        box.height *= scale;
    }
}

// Takes the first way that applies: scale, stretch, squeeze as a back, or just move. Linked
// children come through here as well, and fitLinks sees to them afterwards.
void ScreenFit::fitSingle(const Ref<DisplayObject>& child)
{
    const Value entry = child->name.isEmpty() ? Value() : m_record[Value(child->name)];
    Rectangle box = m_fit.boundsOf(child);
    forceBox(box, entry["强制rec"]);
    const Text type = entry["类型"].text();
    Anchor anchors[2];
    // 关联 marks a link and holds no letters for anchors, so the position decides, as it does
    // without a type.
    for (int index = 0; index < 2; ++index)
        anchors[index] = type.isEmpty() || type == "关联" ? m_axes[index]->anchorFor(box)
                                                          : m_axes[index]->anchorNamed(type.charAt(index));
    const Value wish = entry["缩放"];
    // Every other wish goes to scale, even an unknown word, which ends there with the smaller
    // share.
    if (wish && wish != "距离")
        return scale(child, entry, box, anchors);
    if (wish == "距离" || entry["缩放x"] == "距离" || entry["缩放y"] == "距离")
        return stretch(child, entry, box);
    // A child at the origin, centred both ways, is taken for the layout's back, but only if there
    // is a record that leaves it out. Without a record it is merely moved like the others.
    if (entry.isAbsent() && m_record.isObject() && anchors[0] == Anchor::Middle && anchors[1] == Anchor::Middle
        && child->x() == 0 && child->y() == 0)
        return squeezeBack(child);
    for (int index = 0; index < 2; ++index) {
        const StageAxis& axis = *m_axes[index];
        // The origin need not lie at the edge of the box. At 120 in a box from 100 the offset is
        // 20, so an axis place of 60 puts the child at 80. Anchor::None leaves it where it is on
        // this axis.
        const double position = axis.position(*child), inside = position - axis.start(box);
        if (anchors[index] == Anchor::Start)
            axis.position(*child, position * axis.share() + inside);
        else if (anchors[index] != Anchor::None)
            axis.position(*child, axis.place(box, anchors[index], axis.size(box)) + inside);
    }
}

void ScreenFit::scale(
    const Ref<DisplayObject>& child, const Value& entry, const Rectangle& box, const Anchor (&anchors)[2])
{
    const Value wish = entry["缩放"];
    // 缩放 is looked at first; y比例 in 缩放y decides only if 缩放 does not name the width.
    const double factor = wish == "比例" || wish == "x比例" ? m_fit.horizontal.share()
        : entry["缩放y"] == "y比例"                         ? m_fit.vertical.share()
                                                            : m_fit.smallerShare();
    child->scaleX(child->scaleX() * factor);
    child->scaleY(child->scaleY() * factor);
    m_scales[child.get()] = { factor, factor };
    // Measured again, since scaling moves the edges around the origin. The place comes from the
    // old box with the new size: a place of 700, an origin at 120 and a new start of 110 give 710.
    const Rectangle scaled = m_fit.boundsOf(child);
    for (int index = 0; index < 2; ++index) {
        const StageAxis& axis = *m_axes[index];
        const double position = axis.position(*child);
        if (anchors[index] == Anchor::Start)
            axis.position(*child, position * axis.share());
        else if (anchors[index] != Anchor::None)
            axis.position(*child, axis.place(box, anchors[index], axis.size(scaled)) + position - axis.start(scaled));
    }
}

// The child keeps its distances to the edges.
void ScreenFit::stretch(const Ref<DisplayObject>& child, const Value& entry, const Rectangle& box)
{
    const auto factorOf = [&](const StageAxis& axis) {
        // The room is what remains between the old distances. With 800 of 1000 visible, a box from
        // 100 to 900 has 800 - 100 - 100 = 600, so the factor is 0.75. An empty box keeps 1, which
        // avoids a division by zero.
        const double size = axis.size(box), room = axis.visible - axis.start(box) - (axis.design - axis.end(box));
        return size > 0 ? room / size : 1;
    };
    const bool isBoth = entry["缩放"] == "距离";
    const bool isAcross = isBoth || entry["缩放x"] == "距离", isDown = isBoth || entry["缩放y"] == "距离";
    // When only one axis is asked for, the other takes the same factor, so the child keeps its
    // proportions. At least one is set whenever fitSingle calls this, so the two factors are never
    // swapped.
    const Point factors{ factorOf(isAcross ? m_fit.horizontal : m_fit.vertical),
        factorOf(isDown ? m_fit.vertical : m_fit.horizontal) };
    m_fit.horizontal.grow(*child, factors.x);
    m_fit.vertical.grow(*child, factors.y);
    m_scales[child.get()] = factors;
    child->x(box.x * m_fit.horizontal.share());
    child->y(box.y * m_fit.vertical.share());
}

void ScreenFit::squeezeBack(const Ref<DisplayObject>& child) const
{
    // The axis with the smaller ratio is the one cut. A design of 1000 by 500 on a device of 800
    // by 500 gives 0.8 and 1, so the child is squeezed across only. Equal ratios leave it alone.
    const double byWidth = Config::deviceWidth / m_fit.horizontal.design;
    const double byHeight = Config::deviceHeight / m_fit.vertical.design;
    if (byWidth != byHeight) {
        const StageAxis& cut = byWidth < byHeight ? m_fit.horizontal : m_fit.vertical;
        cut.grow(*child, cut.share());
    }
}

void ScreenFit::fitLinks() const
{
    // Runs once, in the order of the list: a link whose target is itself a link listed later
    // follows it before that one has moved.
    for (const LayoutFit::Link& link : m_fit.links) {
        if (!link.child || !link.target)
            continue;
        const auto target = m_scales.find(link.target.get());
        const bool takesScale = target != m_scales.end() && (link.entry["sx"] || link.entry["sy"]);
        // "sx" wins if both are set. For a target stretched by 0.75 across and 1 down, "sx" hands
        // on 0.75 and "sy" alone 1.
        m_fit.follow(link, !takesScale ? 1 : link.entry["sx"] ? target->second.x : target->second.y);
    }
}

// Only warns; the fit then goes on with the same record.
void reportMistakes(const Container& layout, const Map& record)
{
    const std::string place = layout.classLink.string() + "的meta适配信息错误，";
    for (const auto& [key, entry] : record) {
        const Text name = key.toText();
        // Keys that start so stand for groups, not for a child, and would all be reported as
        // lacking one.
        if (name.startsWith("合并"))
            continue;
        if (!layout.getChildByName(name))
            warn({ place + "没有" + name.string() + "子对象" });
        else if (entry["类型"] == "关联" && !layout.getChildByName(entry["tar"].text()))
            warn({ place + name.string() + "的关联父对象为null" });
    }
}

} // namespace

void fitViewToScreen(const Value& given)
{
    const Value object = Tool_Function::compiled(given);
    const Ref<Container> layout = dynamic_cast<Container*>(object.object());
    if (Config::TypeFit != Config::Cover || Config::stageScaleInfo.isAbsent() || !layout)
        return Console::write("不需要适配");
    // Asks the compiled object, not the given one, so a layout wrapped by a script class still has
    // its metadata used.
    const auto* sprite = object.as<SwfSprite>();
    const Value record = sprite ? sprite->metaData["适配"] : Value();
    if (const auto* entries = record.as<Map>())
        reportMistakes(*layout, *entries);
    ScreenFit fit(layout, record);
    fit.fitGroups();
    for (int index = 0; index < layout->numChildren(); ++index)
        if (const Ref<DisplayObject> child = layout->getChildAt(index);
            child->name.isEmpty() || !fit.isGrouped(child->name))
            fit.fitSingle(child);
    fit.fitLinks();
}
