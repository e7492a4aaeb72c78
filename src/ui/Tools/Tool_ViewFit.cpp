/*
 * Fits a layout's children, or a whole window, to the visible part of the design stage. For a
 * layout, fitOne finds a scale and a place for each box, with scaleOf choosing the scale and
 * sometimes the anchors. Groups go first, then the remaining children, then the links, which need
 * the scales that the first two steps noted. Windows take a separate path that works on the two
 * stage axes directly.
 */
#include "ui/Tools/Tool_ViewFit.h"

#include "assets/atlas/SwfSprite.h"
#include "shell/Config.h"
#include "shell/Tool_Function.h"
#include "ui/Tools/LayoutFit.h"

#include <unordered_map>

REFLECT(Tool_ViewFit, Object, readonly(isFat), onViewFitF, onWindowFitScreen);

bool Tool_ViewFit::isFat() { return LayoutFit::isFat(); }

namespace {

using Anchor = StageAxis::Anchor;

// The anchors come in as chosen and may be replaced here. A wish that contains "x" or "y" wins
// over all rules on size, and "x" wins over "y".
double scaleOf(const LayoutFit& fit, const Rectangle& box, const Text& wish, Anchor& horizontal, Anchor& vertical)
{
    const double width = fit.horizontal.design, height = fit.vertical.design;
    const double byWidth = fit.horizontal.share(), byHeight = fit.vertical.share();
    if (wish.contains("x"))
        return byWidth;
    if (wish.contains("y"))
        return byHeight;
    const bool isWide = box.width >= width, isHigh = box.height >= height;
    // A box that covers the stage both ways must go on covering the screen, hence the larger
    // share: 1 and 0.8 give 1.
    if (isWide && isHigh)
        return std::max(byWidth, byHeight);
    if (isWide && std::abs(box.x) <= 10) { // A bar along an edge.
        horizontal = Anchor::Start;
        return byHeight;
    }
    // With a design width of 1000, a box 1005 wide takes the share of the width, one of 1010 that
    // of the height.
    if (isWide)
        return box.width >= width + 10 ? byHeight : byWidth;
    if (isHigh && std::abs(box.y) <= 10) {
        vertical = Anchor::Start;
        return byHeight;
    }
    if (isHigh)
        return box.height >= height + 10 ? byWidth : byHeight;
    return (width > height) == LayoutFit::isFat() ? byHeight : byWidth;
}

struct Fitted {
    double scale;
    Point place;
};

Fitted fitOne(const LayoutFit& fit, Rectangle& box, const Value& entry)
{
    const Value forced = entry["强制rec"];
    forceBox(box, forced);
    // A forced rectangle given as a map alone decides anchors, scale and place.
    const Rectangle used = forced.as<Map>() ? forced.to<Rectangle>() : box;
    Anchor anchors[2];
    const StageAxis* axes[] = { &fit.horizontal, &fit.vertical };
    const char* names[] = { "x", "y" };
    for (int axis = 0; axis < 2; ++axis) {
        anchors[axis] = axes[axis]->anchorFor(used);
        // The last letter found wins: 类型 over "x" or "y", and those over the anchor from the
        // position. In 类型 "左上" the first character is for across, the second for down.
        for (const Text& letter : { entry[names[axis]].text(), entry["类型"].text().charAt(axis) })
            if (!letter.isEmpty())
                anchors[axis] = axes[axis]->anchorNamed(letter);
    }
    // Must come before the places are worked out, since it may change the anchors.
    const double scale = scaleOf(fit, used, entry["缩放"].text(), anchors[0], anchors[1]);
    return { scale,
        { fit.horizontal.place(used, anchors[0], used.width * scale),
            fit.vertical.place(used, anchors[1], used.height * scale) } };
}

} // namespace

void Tool_ViewFit::onViewFitF(const Value& given)
{
    const Ref<Container> layout = dynamic_cast<Container*>(Tool_Function::compiled(given).object());
    if (Config::TypeFit != Config::Cover || Config::stageScaleInfo.isAbsent() || !layout)
        return;
    const auto* sprite = given.as<SwfSprite>(); // What a script class wraps goes by the rules alone.
    const Value record = sprite ? sprite->metaData["适配"] : Value();
    LayoutFit fit(layout, record);
    std::unordered_map<const DisplayObject*, double> scales; // Scales of what has found its place.

    for (const LayoutFit::Group& group : fit.groups) {
        if (group.members.empty())
            continue;
        Rectangle box = fit.boundsOf(group);
        const Fitted fitted = fitOne(fit, box, group.entry);
        fit.move(group, box, fitted.place, fitted.scale);
        for (const auto& [number, member] : group.members)
            scales[member.get()] = fitted.scale;
    }

    for (int index = 0; index < layout->numChildren(); ++index) {
        const Ref<DisplayObject> child = layout->getChildAt(index);
        // A child without a name cannot be in a group or a link, so it is always fitted by itself.
        if (!child->name.isEmpty() && (fit.isGrouped(child->name) || fit.isLinked(child->name)))
            continue;
        Rectangle box = fit.boundsOf(child);
        const auto [scale, place] = fitOne(fit, box, child->name.isEmpty() ? Value() : record[Value(child->name)]);
        child->scaleX(child->scaleX() * scale);
        child->scaleY(child->scaleY() * scale);
        // Keeps the origin's offset within the box, scaled: x 120 in a box from 100, scaled by 0.5
        // and placed at 40, gives 40 + 20 * 0.5 = 50.
        child->x(place.x + (child->x() - box.x) * scale);
        child->y(place.y + (child->y() - box.y) * scale);
        scales[child.get()] = scale;
    }

    // A link waits until its target has found its place, which may be a link, too.
    for (std::size_t before = fit.links.size() + 1; fit.links.size() < before;) {
        // Passes go on while the last one settled a link. Links with no target, or in a ring, are
        // never settled and so end the loop instead of keeping it running.
        before = fit.links.size();
        std::erase_if(fit.links, [&](const LayoutFit::Link& link) {
            if (!link.child || !scales.contains(link.target.get()))
                return false;
            fit.follow(link, link.entry["ss"] == "无" ? 1 : scales[link.target.get()]);
            // Lets links to this child go ahead. They are handed 1, not the scale of the first
            // target in the chain.
            scales[link.child.get()] = 1;
            return true;
        });
    }
}

void Tool_ViewFit::onWindowFitScreen(const Ref<DisplayObject>& window, double type)
{
    if (!window || Config::stageScaleInfo.isAbsent())
        return;
    const StageAxis x = StageAxis::horizontal(), y = StageAxis::vertical();
    const auto grow = [&](double factorX, double factorY) {
        x.grow(*window, factorX);
        y.grow(*window, factorY);
    };
    if (type == 0) {
        grow(x.share(), y.share());
    } else if (type == 1) {
        grow(x.share(), x.share());
        // With a design height of 1000, all of it visible, and a width share of 0.8, this adds
        // 100: half of the 200 that a window of full height loses.
        window->y(window->y() + y.design * (1 - x.share()) / 2 + y.visible - y.design);
    } else if (type == 2 || type == 3) {
        if (type == 3)
            grow(std::min(x.share(), y.share()), std::min(x.share(), y.share()));
        window->x(x.visible / 2);
        window->y(y.visible / 2);
    } else if (type == 5) {
        grow(x.share(), x.share());
    } else if (type == 6) {
        grow(y.share(), y.share());
    }
    const double cutX = x.design - x.visible, cutY = y.design - y.visible;
    // Only the kinds from 4 up to 5 go on, and only if one axis is cut more than the other.
    if (type < 4 || type >= 5 || cutX == cutY)
        return;

    // Compared exactly, as a double: a float 4.1f would not match and would count as a kind with a
    // back.
    const bool needsBack = type != 4.1;
    const auto* container = dynamic_cast<const Container*>(window.get());
    const Ref<DisplayObject> back = container && needsBack ? container->getChildAt(0) : nullptr;
    // Leaves before anything is changed, so a window without a back keeps its size and place.
    if (needsBack && !back)
        return;
    const StageAxis& cut = cutX > cutY ? x : y;
    const StageAxis& other = cutX > cutY ? y : x;
    const double scale = cut.share();
    window->scaleX(scale);
    window->scaleY(scale);
    other.position(*window, other.design * (1 - scale) / 2);
    if (!back)
        return;
    // Undoes the window's own shift and scale for the back. With a design of 1000 and a scale of
    // 0.8 the window lies at 100, so the back goes to -125, which is -100 on the stage, and grows
    // by 1.25.
    other.position(*back, -other.position(*window) / scale);
    other.grow(*back, 1 / scale);
    // Divided by the scale because the back is placed in the window's units: a height of 1200 with
    // 800 visible at a scale of 0.8 moves it up by 250, which is 200 on the stage.
    if (type == 4.2 && cutY > cutX)
        back->y(back->y() - (back->height() - y.visible) / (2 * scale));
}
