#include "ui/Tools/Tool_SpriteUtils.h"

#include "assets/atlas/SwfMovieClip.h"
#include "ui/Tools/Tool_ImgUtils.h"

REFLECT(Tool_SpriteUtils, Object, getBounds, cloneSprite, onAddchild_ChangeParent, addRecMask);

// What is empty still has a place.
static Rectangle boundsOf(const DisplayObject& object, const DisplayObject* space)
{
    const Matrix matrix = object.matrixTo(space);
    Bounds bounds;
    object.addBounds(bounds, matrix);
    return bounds.isNothing() ? Rectangle{ matrix.tx, matrix.ty, 0, 0 } : bounds.rectangle();
}

Rectangle Tool_SpriteUtils::getBounds(const Ref<DisplayObject>& object, const Ref<DisplayObject>& space)
{
    const Ref<SwfMovieClip> clip = dynamic_cast<SwfMovieClip*>(object.get());
    if (!clip || clip->totalFrames() == 0)
        return boundsOf(*object, space.get());
    const bool isPlaying = clip->isPlay();
    const int shown = clip->currentFrame();
    Bounds all;
    for (int frame = 0; frame < clip->totalFrames(); ++frame) {
        clip->gotoAndStop(frame);
        if (clip->numChildren() == 0)
            continue;
        const Rectangle box = clip->getBounds(space.get());
        all.add(Point{ std::trunc(box.x), std::trunc(box.y) });
        all.add(Point{ std::trunc(box.right()), std::trunc(box.bottom()) });
    }
    isPlaying ? clip->gotoAndPlay(shown) : clip->gotoAndStop(shown);
    return all.isNothing() ? boundsOf(*clip, space.get()) : all.rectangle();
}

Ref<Sprite> Tool_SpriteUtils::cloneSprite(const Ref<Container>& sprite)
{
    const Ref<Sprite> clone = make<Sprite>();
    for (const Ref<DisplayObject>& child : sprite->children()) {
        Ref<DisplayObject> copy;
        if (auto* container = dynamic_cast<Container*>(child.get()))
            copy = cloneSprite(container);
        else if (auto* image = dynamic_cast<Image*>(child.get()))
            copy = Tool_ImgUtils::cloneImage(image);
        if (copy)
            clone->addChild(copy);
    }
    clone->transformationMatrix(sprite->transformationMatrix());
    clone->visible(sprite->visible());
    clone->alpha(sprite->alpha());
    return clone;
}

void Tool_SpriteUtils::onAddchild_ChangeParent(const Ref<Container>& parent, const Ref<DisplayObject>& child)
{
    parent->x(child->x());
    parent->y(child->y());
    if (const Ref<Container> former = child->parent())
        former->addChildAt(parent, former->getChildIndex(child));
    parent->addChild(child);
    child->x(0);
    child->y(0);
}

void Tool_SpriteUtils::addRecMask(const Ref<DisplayObject>& object, const Value& rectangle)
{
    if (const Ref<DisplayObject> former = object->mask()) {
        object->mask(nullptr);
        former->dispose();
    }
    if (rectangle.isAbsent())
        return;
    const auto box = rectangle.to<Rectangle>();
    const Ref<Quad> mask = make<Quad>(box.width, box.height);
    mask->x(box.x);
    mask->y(box.y);
    object->mask(mask);
}
