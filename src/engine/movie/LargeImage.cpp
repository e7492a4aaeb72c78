#include "engine/movie/LargeImage.h"

#include "engine/base/Util.h"

REFLECT(LargeImage, QSprite, img_depth, displayLibName, readonly(displaySrcLibName), setDisplayLinkName, setObject, op);

void LargeImage::construct(const Value& library, const Text& link, bool set_blendMode)
{
    m_setsBlendMode = set_blendMode;
    setObject(library, link);
}

void LargeImage::setObject(const Value& library, const Text& link)
{
    if (library == m_library && link == m_link)
        return;
    m_library = library;
    m_link = link;
    removeChildren(0, -1, true);
    const double scale = library["scale"].number() > 0 ? library["scale"].number() : 1;
    const Ref<List> pieces = Util::getTextureArrByName(library, link)->reverse(); // The first lies at the bottom.
    for (const Value& piece : pieces->items) {
        const Ref<Image> image = make<Image>(piece["t"].to<Ref<Texture>>());
        image->touchable(false);
        image->textureSmoothing("none");
        image->x(piece["x"].number() / scale);
        image->y(piece["y"].number() / scale);
        addChild(image);
    }
    if (m_setsBlendMode && library["jpgGroup"][link])
        blendMode("none");
}
