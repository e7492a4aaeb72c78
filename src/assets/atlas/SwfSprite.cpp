#include "assets/atlas/SwfSprite.h"

#include "assets/atlas/SwfFilter.h"
#include "assets/atlas/SwfImage.h"
#include "assets/atlas/SwfMovieClip.h"
#include "assets/atlas/SwfScale9Image.h"
#include "display/text/text_field.h"

REFLECT(SwfSprite, Sprite, getTextField, getMovie, getSprite, getImage, getScale9Image, addQuickChild, removeQuickChild,
    clearChild, setSpriteData, setMetaData, addComponent, getComponent, swfName, spriteData, metaData);

template <class T>
static Ref<T> childNamed(const SwfSprite& sprite, const Text& name)
{
    return dynamic_cast<T*>(sprite.getChildByName(name).get());
}

Ref<TextField> SwfSprite::getTextField(const Text& name) const { return childNamed<TextField>(*this, name); }
Ref<SwfMovieClip> SwfSprite::getMovie(const Text& name) const { return childNamed<SwfMovieClip>(*this, name); }
Ref<SwfSprite> SwfSprite::getSprite(const Text& name) const { return childNamed<SwfSprite>(*this, name); }
Ref<SwfImage> SwfSprite::getImage(const Text& name) const { return childNamed<SwfImage>(*this, name); }
Ref<SwfScale9Image> SwfSprite::getScale9Image(const Text& name) const
{
    return childNamed<SwfScale9Image>(*this, name);
}

void SwfSprite::color(unsigned color)
{
    _color = color;
    setDisplayColor(*this, color);
}

void SwfSprite::setDisplayColor(DisplayObject& display, unsigned color)
{
    if (dynamic_cast<Image*>(&display))
        display.color(color);
    if (const auto* container = dynamic_cast<const Container*>(&display))
        for (const Ref<DisplayObject>& child : container->children())
            setDisplayColor(*child, color);
}

void SwfSprite::addQuickChild(const Ref<DisplayObject>& child)
{
    if (!child) // Scripts get null for an unknown symbol, and pass it on.
        return;
    if (const auto* container = dynamic_cast<Container*>(child.get()); container && container->contains(this))
        throw Error("an object can't be put into itself");
    std::vector<Ref<DisplayObject>> all = children();
    std::erase(all, child);
    all.push_back(child);
    setChildren(all);
}

void SwfSprite::removeQuickChild(const Ref<DisplayObject>& child)
{
    std::vector<Ref<DisplayObject>> all = children();
    if (std::erase(all, child))
        setChildren(all);
}

void SwfSprite::clearChild(bool dispose)
{
    if (dispose)
        removeChildren(0, -1, true);
    else
        setChildren({});
}

Value metaDataOf(const Value& record)
{
    const Value first = record[0];
    return first.as<Map>() && !first.has("url") ? first : nullptr;
}

void SwfSprite::setSpriteData(const Value& record)
{
    spriteData = record;
    if (const Value meta = metaDataOf(record); !meta.isAbsent())
        setMetaData(meta);
}

void SwfSprite::setMetaData(const Value& record)
{
    metaData = record;
    if (const Value area = record["鼠标区域"]; area["形状"] == "圆") {
        hit_半径 = area["半径"].integer();
        hit_半径half = hit_半径 / 2;
        hit_半径2 = hit_半径 * hit_半径;
    }
    if (const auto* masks = record["遮罩"].as<Map>())
        for (const auto& [masked, name] : *masks)
            mask(masked.toText(), name.toText());
    if (const auto* filters = record["滤镜"].as<List>())
        for (const Value one : *filters)
            if (const Ref<DisplayObject> child = getChildByName(one["tar"].text()); child && one["filter"] == "wave") {
                const Value length = one["长度"], frequency = one["频率"];
                child->filter(SwfFilter::createWave(
                    length.isAbsent() ? 0.01 : length.number(), frequency.isAbsent() ? 0.5 : frequency.number()));
            }
}

void SwfSprite::mask(const Text& masked, const Text& name)
{
    constexpr std::string_view byIndex = "#Index#";
    const Ref<DisplayObject> child = masked.startsWith(byIndex)
        ? getChildAt(Value(masked.view().substr(byIndex.size())).integer())
        : getChildByName(masked);
    const Ref<DisplayObject> mask = getChildByName(name);
    if (!child || !mask)
        return;
    mask->x(mask->x() - child->x());
    mask->y(mask->y() - child->y());
    if (auto* image = dynamic_cast<Image*>(mask.get()))
        image->maskThreshold = 0.1; // The mask's pixels cut, not its bounds.
    mask->removeFromParent();
    child->mask(mask);
}

DisplayObject* SwfSprite::hitTest(const Point& local)
{
    const Value area = metaData["鼠标区域"];
    if (area.isAbsent())
        return Sprite::hitTest(local);
    if (!visible() || !touchable() || !isUnderMask(local))
        return nullptr;
    if (area["形状"] == "圆") {
        const double x = local.x - hit_半径half, y = local.y - hit_半径half;
        return x * x + y * y < hit_半径2 ? this : nullptr;
    }
    return local.x >= area["x0"].number() && local.x <= area["x1"].number() && local.y >= area["y0"].number()
            && local.y <= area["y1"].number()
        ? this
        : nullptr;
}
