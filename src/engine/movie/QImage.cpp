#include "engine/movie/QImage.h"

#include "engine/assets/QAssetManager.h"

REFLECT(QImage, Image, img_depth, displayLibName, readonly(displaySrcLibName), setDisplayLinkName, op);

void QImage::setDisplayLinkName(const Text& name, const Value& library)
{
    keepSourceLink(displayLibName());
    const Ref<Texture> other = QAssetManager::getInstance()->getLibTexture(library, name);
    if (other == texture())
        return;
    texture(other);
    if (blendMode() == "none") // The old one had no transparent places.
        blendMode("auto");
    readjustSize();
}
