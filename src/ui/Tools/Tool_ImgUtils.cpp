#include "ui/Tools/Tool_ImgUtils.h"

#include "display/container.h"
#include "ui/MyView/ImageNum.h"

REFLECT(Tool_ImgUtils, Object, onNoSmooth, onAddSmooth, _生成ImageNum, cloneImage, onNewImageFromTexture);

void Tool_ImgUtils::onNoSmooth(const Ref<DisplayObject>& object, double scaleLimit)
{
    if (auto* image = dynamic_cast<Image*>(object.get()))
        image->textureSmoothing("none");
    else if (const auto* container = dynamic_cast<const Container*>(object.get()))
        for (const Ref<DisplayObject>& child : container->children())
            if (child->scale() < scaleLimit)
                onNoSmooth(child);
}

void Tool_ImgUtils::onAddSmooth(const Ref<DisplayObject>& object)
{
    if (auto* image = dynamic_cast<Image*>(object.get()))
        image->textureSmoothing("bilinear");
    else if (const auto* container = dynamic_cast<const Container*>(object.get()))
        for (const Ref<DisplayObject>& child : container->children())
            onAddSmooth(child);
}

Ref<ImageNum> Tool_ImgUtils::_生成ImageNum(
    const Text& font, const Ref<Container>& sprite, const Text& name, const Text& library)
{
    const Ref<DisplayObject> child = sprite->getChildByName(name);
    if (!child)
        return nullptr;
    const Ref<ImageNum> number = make<ImageNum>(font, library ? library : ImageNum::SWFDefault);
    number->setValue("父对象", child);
    return number;
}

Ref<Image> Tool_ImgUtils::cloneImage(const Ref<Image>& image)
{
    const Ref<Image> clone = make<Image>(image->texture());
    clone->size(image->box().width, image->box().height);
    clone->scale9Grid(image->scale9Grid());
    clone->textureSmoothing(image->textureSmoothing());
    clone->color(image->color());
    clone->alpha(image->alpha());
    clone->visible(image->visible());
    clone->transformationMatrix(image->transformationMatrix());
    return clone;
}

Ref<Image> Tool_ImgUtils::onNewImageFromTexture(const Ref<Texture>& texture)
{
    return texture ? make<Image>(texture) : nullptr;
}
