// Helpers for images.

#pragma once

#include "display/quad.h"

class Tool_ImgUtils final : public Object {
public:
    static Ref<Image> cloneImage(const Ref<Image>&); // With the same texture, which neither of them owns.
};

template <>
Class& classOf<Tool_ImgUtils>();
