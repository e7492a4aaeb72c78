// An image symbol of an atlas library.

#pragma once

#include "display/quad.h"

class SwfImage : public Image {
public:
    void construct(const Ref<Texture>& texture)
    {
        Image::construct(texture);
        touchable(false);
    }

    Text swfName; // The library's name.
    Value metaData;
};

template <>
Class& classOf<SwfImage>();
