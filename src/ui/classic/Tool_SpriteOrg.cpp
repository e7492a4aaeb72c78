#include "ui/classic/Tool_SpriteOrg.h"

#include "shell/Config.h"
#include "shell/warn.h"
#include "ui/Tools/Tool_SpriteUtils.h"
#include "ui/classic/BTN_Original.h"

REFLECT(Tool_SpriteOrg, Object, on适配满屏, on居中对齐, on替换父类, getBtn);

namespace {

// A child's place on one axis of a stretched stage: near the middle it hardly moves, at the edge it follows.
double shifted(double place, double start, double end, double size, int half, double edge, double edgeScale)
{
    const int middle = static_cast<int>(start + size / 2);
    if (middle <= half) {
        const double share = double(middle) / half;
        return share >= 0.5 ? place + (1 - share) * -edge / 2 : place - edge * (start / half);
    }
    const double share = double(middle - half) / half;
    return share <= 0.5 ? place - share * -edge / 2 : static_cast<int>(end) + edge / edgeScale - size;
}

} // namespace

void Tool_SpriteOrg::on适配满屏(const Ref<Container>& sprite, const Ref<Map>& design)
{
    const Rectangle stage = Config::stageRec;
    if (stage.isEmpty())
        return warn({ "还没有stageRec，无法适配" });
    if (Config::TypeFit == Config::FitInside)
        return;
    const auto* scales = Config::stageScale.as<List>();
    const double scaleX = scales ? scales->at(0).number() : Config::stageScale.number();
    const double scaleY = scales ? scales->at(1).number() : scaleX;
    const int halfX = static_cast<int>(Config::stageW / 2), halfY = static_cast<int>(Config::stageH / 2);
    for (const Ref<DisplayObject>& child : std::vector(sprite->children())) {
        if (child->name.contains("底")) {
            if (child->name.contains("宽")) {
                child->width(stage.width + 2 * stage.x);
                child->x(-stage.x / scaleX);
            }
            if (child->name.contains("高")) {
                child->height(stage.height + 2 * stage.y);
                child->y(-stage.y / scaleY);
            }
        } else if (Config::TypeFit == Config::Stretch) {
            if (!design->has(child->name))
                design->set(child->name,
                    list({ child->getBounds(sprite.get()), static_cast<int>(child->x()),
                        static_cast<int>(child->y()) }));
            const Value first = design->get(child->name);
            const Rectangle box = first[0].to<Rectangle>();
            child->x(shifted(first[1].number(), box.x, box.right(), box.width, halfX, stage.x, 1));
            child->y(shifted(first[2].number(), box.y, box.bottom(), box.height, halfY, stage.y, scaleY));
        }
    }
}

void Tool_SpriteOrg::on居中对齐(const Ref<DisplayObject>& object, const Ref<Container>& parent)
{
    const double width = parent ? parent->width() : Config::stageW, height = parent ? parent->height() : Config::stageH;
    const bool isElsewhere = parent && parent != object->parent();
    object->x((width - object->width()) / 2 + (isElsewhere ? parent->x() : 0));
    object->y((height - object->height()) / 2 + (isElsewhere ? parent->y() : 0));
}

void Tool_SpriteOrg::on替换父类(const Ref<Container>& parent, const Ref<DisplayObject>& child)
{
    Tool_SpriteUtils::onAddchild_ChangeParent(parent, child);
}

Ref<BTN_Original> Tool_SpriteOrg::getBtn(const Ref<Container>& sprite, const Text& name)
{
    const Ref<DisplayObject> child = sprite->getChildByName(name);
    return child ? make<BTN_Original>(child) : nullptr;
}
