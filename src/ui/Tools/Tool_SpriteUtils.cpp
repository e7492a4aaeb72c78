#include "ui/Tools/Tool_SpriteUtils.h"

#include "assets/EmbeddedLibrary.h"
#include "assets/MySourceManager.h"
#include "display/render_texture.h"
#include "display/renderer.h"
#include "display/text/text_field.h"
#include "object/numbers.h"
#include "shell/Tool_Function.h"
#include "shell/Tool_ObjUtils.h"
#include "ui/MyView/BTN_Gpu.h"
#include "ui/MyView/ImageNum.h"
#include "ui/Tools/Tool_ImgUtils.h"

REFLECT(Tool_SpriteUtils, Object, getORISprite, getBtn, onWrapBtn, onGetImageNum, onGetAll_ImageNum, onCreatAllChild,
    onAddchild_ChangeParent, onTakePlace, getBounds, onFitByMiddlePoint, onFitByBottom, onFitByTop, onScalAndFitToRec,
    cloneSprite, changeColor, onDrawToBitmapData, addRecMask, getMetaData_FromSPR, removeChildren, onReplaceChild,
    onAutoReplaceChildFromDefaultSwf);

Value Tool_SpriteUtils::getORISprite(Arguments classOrName)
{
    const Value& type = classOrName[0];
    if (!type.isText() || Class::named(type.view()))
        return type.isAbsent() ? Ref<Object>() : Tool_Function::onNewClass_NoVer(type);
    try {
        return EmbeddedLibrary::create(type.text());
    } catch (const Error&) {
        return nullptr;
    }
}

// Controls

Ref<BTN_Gpu> Tool_SpriteUtils::getBtn(const Ref<Container>& sprite, const Text& name)
{
    const Ref<DisplayObject> child = sprite->getChildByName(name);
    return child ? onWrapBtn(child) : nullptr;
}

Ref<BTN_Gpu> Tool_SpriteUtils::onWrapBtn(const Ref<DisplayObject>& child)
{
    const Ref<BTN_Gpu> button = make<BTN_Gpu>(child);
    button->setNoAutoClear();
    button->name = child->name;
    return button;
}

namespace {

// The parts of a name between its "_".
std::vector<Text> partsOf(const Text& name)
{
    const Ref<List> parts = name ? name.characters()->split("_") : list();
    std::vector<Text> texts;
    for (const Value& part : parts->items)
        texts.push_back(part.text());
    return texts;
}

Text joined(const std::vector<Text>& parts, std::size_t first)
{
    Text all = "";
    for (std::size_t index = first; index < parts.size(); ++index)
        all = index > first ? all + "_" + parts[index] : parts[index];
    return all;
}

// What colours and alignments in a name do to the number.
void applyOption(const Ref<ImageNum>& number, const Text& part)
{
    const Text value = part.substring(2);
    if (part.startsWith("颜色"))
        number->setValue("颜色", toInt32(stringToNumber(value.startsWith("0x") ? value : "0x" + value)));
    else if (part.startsWith("对齐"))
        number->setValue("对齐", value);
}

Ref<ImageNum> numberFor(const Ref<DisplayObject>& placeholder, const Text& givenFont, const Text& givenLibrary)
{
    const std::vector<Text> parts = partsOf(placeholder->classLink);
    const Text font = givenFont || parts.size() < 2 ? givenFont : parts[1];
    Text library = givenLibrary;
    for (std::size_t index = 2; index < parts.size() && !library; ++index)
        if (parts[index].startsWith("swf")) {
            library = parts[index].substring(3);
            if (library == "SWF" && index + 1 < parts.size())
                library = "SWF_" + parts[index + 1];
        }
    const Ref<ImageNum> number = make<ImageNum>(font, library ? library : ImageNum::SWFDefault);
    number->setValue("父对象", placeholder);
    for (std::size_t index = 2; index < parts.size(); ++index)
        applyOption(number, parts[index]);
    return number;
}

} // namespace

Ref<ImageNum> Tool_SpriteUtils::onGetImageNum(
    const Text& font, const Ref<Container>& sprite, const Text& name, const Text& library)
{
    const Ref<DisplayObject> placeholder = sprite->getChildByName(name);
    return placeholder ? numberFor(placeholder, font, library) : nullptr;
}

Ref<Map> Tool_SpriteUtils::onGetAll_ImageNum(
    const Ref<Container>& sprite, const Text& givenFont, const Text& givenLibrary)
{
    const Ref<Map> numbers = record();
    const std::vector<Ref<DisplayObject>> children = sprite->children();
    for (const Ref<DisplayObject>& child : children) {
        if (!child->name.startsWith("num_") || dynamic_cast<ImageNum*>(child.get()))
            continue;
        const std::vector<Text> parts = partsOf(child->name);
        Text font = givenFont, library = givenLibrary;
        std::size_t end = 2; // The options' end.
        for (; end < parts.size() && !parts[end].startsWith("swf"); ++end)
            if (parts[end].startsWith("字体"))
                font = parts[end].substring(2);
        if (end < parts.size())
            library = joined(parts, end + 1);
        const Ref<ImageNum> number = numberFor(child, font, library);
        for (std::size_t index = 2; index < end; ++index)
            applyOption(number, parts[index]);
        numbers->set(parts[0] + "_" + parts[1], number);
    }
    return numbers;
}

void Tool_SpriteUtils::onCreatAllChild(const Ref<Container>& sprite, const Ref<Map>& into, const Ref<List>& kinds)
{
    const auto isAskedFor = [&](const char* kind) { return !kinds || kinds->indexOf(kind) >= 0; };
    for (const Ref<DisplayObject>& child : sprite->children()) {
        if (child->name.isEmpty())
            continue;
        if (child->name.startsWith("tx")) {
            if (isAskedFor("tx"))
                into->set(child->name, child);
            continue;
        }
        for (const char* kind : { "img", "spr", "mc" })
            if (const Text prefix = Text(kind) + "_"; child->classLink.startsWith(prefix) && isAskedFor(kind))
                into->set(prefix + child->name, child);
    }
}

void Tool_SpriteUtils::onTakePlace(const Ref<DisplayObject>& object, const Ref<DisplayObject>& former)
{
    object->x(former->x());
    object->y(former->y());
    const Ref<Container> parent = former->parent();
    if (!parent)
        return;
    if (auto* clip = dynamic_cast<SwfMovieClip*>(parent.get()))
        clip->replaceInstance(former, object);
    parent->addChildAt(object, parent->getChildIndex(former));
}

void Tool_SpriteUtils::onAddchild_ChangeParent(const Ref<Container>& parent, const Ref<DisplayObject>& child)
{
    onTakePlace(parent, child);
    parent->addChild(child);
    child->x(0);
    child->y(0);
}

// Places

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

void Tool_SpriteUtils::onFitByMiddlePoint(const Ref<DisplayObject>& object, const Ref<List>& point)
{
    const Rectangle box = object->getBounds(object.get());
    object->x(point->at(0).number() - box.width / 2 - box.x);
    object->y(point->at(1).number() - box.height / 2 - box.y);
}

void Tool_SpriteUtils::onFitByBottom(const Ref<DisplayObject>& object, const Ref<List>& point)
{
    const Rectangle box = object->getBounds(object.get());
    object->x(point->at(0).number() - box.width / 2 - box.x);
    object->y(point->at(1).number() - box.height - box.y);
}

void Tool_SpriteUtils::onFitByTop(const Ref<DisplayObject>& object, const Rectangle& frame, bool shrinks)
{
    const Rectangle box = object->getBounds(object.get());
    object->x(std::trunc(frame.x) + (frame.width - box.width) / 2 - box.x);
    object->y(std::trunc(frame.y) - box.y);
    if (shrinks && (box.width > frame.width || box.height > frame.height))
        object->scale(std::max(frame.width / box.width, frame.height / box.height));
}

void Tool_SpriteUtils::onScalAndFitToRec(
    const Ref<DisplayObject>& object, const Rectangle& frame, const Text& horizontal, const Text& vertical)
{
    const Rectangle box = object->getBounds(object.get());
    const double width = std::trunc(frame.width), height = std::trunc(frame.height);
    const double scale = std::min({ 1.0, width / std::trunc(box.width), height / std::trunc(box.height) });
    if (scale < 1)
        object->scale(scale);
    const auto aligned = [&](double start, double room, const Text& word, const char* first, double from, double size) {
        if (word == first)
            return start;
        return start + (room - size * scale) / (word == "中" ? 2 : 1) - from * scale;
    };
    object->x(aligned(std::trunc(frame.x), width, horizontal, "左", box.x, box.width));
    object->y(aligned(std::trunc(frame.y), height, vertical, "上", box.y, box.height));
}

// Looks

Ref<Sprite> Tool_SpriteUtils::cloneSprite(const Ref<Container>& sprite)
{
    const Ref<Sprite> clone = make<Sprite>();
    for (const Ref<DisplayObject>& child : sprite->children())
        if (auto* inner = dynamic_cast<Container*>(child.get()))
            clone->addChild(cloneSprite(inner));
        else if (auto* image = dynamic_cast<Image*>(child.get()))
            clone->addChild(Tool_ImgUtils::cloneImage(image));
    clone->transformationMatrix(sprite->transformationMatrix());
    clone->visible(sprite->visible());
    clone->alpha(sprite->alpha());
    return clone;
}

void Tool_SpriteUtils::changeColor(const Ref<DisplayObject>& object, unsigned color)
{
    if (dynamic_cast<Image*>(object.get()) || dynamic_cast<TextField*>(object.get())) {
        object->color(color);
        return;
    }
    const auto* container = dynamic_cast<const Container*>(object.get());
    if (!container)
        return;
    auto* clip = dynamic_cast<SwfMovieClip*>(object.get());
    const int shown = clip ? clip->currentFrame() : 0;
    for (int frame = 0; frame < (clip ? clip->totalFrames() : 1); ++frame) {
        if (clip)
            clip->gotoAndStop(frame);
        const std::vector<Ref<DisplayObject>> children = container->children();
        for (const Ref<DisplayObject>& child : children)
            if (clip || !dynamic_cast<TextField*>(child.get()))
                changeColor(child, color);
    }
    if (clip)
        clip->gotoAndStop(shown);
}

Ref<Bitmap> Tool_SpriteUtils::onDrawToBitmapData(const Ref<DisplayObject>& object)
{
    const Rectangle box = object->getBounds(object.get());
    const int width = static_cast<int>(box.width), height = static_cast<int>(box.height);
    Ref<Bitmap> picture;
    if (width > 0 && height > 0) {
        const Ref<RenderTexture> texture = make<RenderTexture>(width, height, true, 1);
        texture->draw(object, Matrix{ 1, 0, 0, 1, -box.x, -box.y });
        picture = Renderer::current().picture(texture->root());
        texture->dispose();
    }
    return picture ? picture : make<Bitmap>(width, height); // The bitmap stays empty without a GPU.
}

void Tool_SpriteUtils::addRecMask(const Ref<DisplayObject>& object, const Value& rectangle)
{
    if (const Ref<DisplayObject> former = object->mask()) {
        object->mask(nullptr);
        former->removeFromParent(true);
    }
    if (rectangle.isAbsent())
        return;
    const auto box = rectangle.to<Rectangle>();
    const Ref<Quad> mask = make<Quad>(box.width, box.height);
    mask->x(box.x);
    mask->y(box.y);
    object->mask(mask);
}

// What is in them

Value Tool_SpriteUtils::getMetaData_FromSPR(const Ref<DisplayObject>& object)
{
    const auto* sprite = dynamic_cast<SwfSprite*>(object.get());
    return sprite ? metaDataOf(sprite->spriteData) : nullptr;
}

void Tool_SpriteUtils::removeChildren(const Ref<Container>& sprite, int first, int last, bool dispose)
{
    sprite->removeChildren(first, last, dispose);
}

void Tool_SpriteUtils::onReplaceChild(const Ref<SwfMovieClip>& clip, const Text& symbol, const Function& factory)
{
    const Ref<List> instances = clip ? clip->_displayObjects[Value(symbol)].as<List>() : nullptr;
    if (!instances)
        return;
    for (int index = 0; index < instances->length(); ++index) {
        const auto former = instances->at(index).to<Ref<DisplayObject>>();
        instances->put(index, factory ? factory() : nullptr);
        if (former)
            former->removeFromParent(true);
    }
    clip->currentFrame(clip->currentFrame());
}

void Tool_SpriteUtils::onAutoReplaceChildFromDefaultSwf(
    const Ref<Container>& view, const Ref<Map>& names, const Text& library)
{
    const auto* only = view && view->numChildren() == 1 ? dynamic_cast<SwfImage*>(view->getChildAt(0).get()) : nullptr;
    if (!names || !library || !only || only->classLink.contains("透明")) // A transparent one holds a place for others.
        return;
    for (const auto& [name, symbol] : *names) {
        const Ref<DisplayObject> former = view->getChildByName(name.toText());
        const Ref<DisplayObject> made
            = former ? MySourceManager::getInstance()->getObjFromSwf(library, symbol.text()) : nullptr;
        if (!made)
            continue;
        made->name = former->name;
        made->x(former->x());
        made->y(former->y());
        made->scaleX(former->scaleX());
        made->scaleY(former->scaleY());
        view->addChildAt(made, view->getChildIndex(former));
        Tool_ObjUtils::destroyF_One(former);
    }
}
