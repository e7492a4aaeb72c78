// Operations on images.

#pragma once

#include "display/quad.h"

class Container;
class ImageNum;

class Tool_ImgUtils final : public Object {
public:
    // Containers pass it on to children whose scale is below the limit: what is enlarged stays smooth.
    static void onNoSmooth(const Ref<DisplayObject>&, double scaleLimit = 3);
    static void onAddSmooth(const Ref<DisplayObject>&);

    static Ref<ImageNum> _生成ImageNum(
        const Text& font, const Ref<Container>& sprite, const Text& name, const Text& library = nullptr);
    static Ref<Image> cloneImage(const Ref<Image>&);
    static Ref<Image> onNewImageFromTexture(const Ref<Texture>&); // Null without one.
};

template <>
Class& classOf<Tool_ImgUtils>();
