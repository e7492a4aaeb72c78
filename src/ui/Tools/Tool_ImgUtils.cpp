#include "ui/Tools/Tool_ImgUtils.h"

REFLECT(Tool_ImgUtils, Object, cloneImage);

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
