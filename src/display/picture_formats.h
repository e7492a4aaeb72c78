// The file formats of pictures.

#pragma once

#include "display/bitmap.h"

struct PictureFormat {
    bool (*matches)(std::string_view bytes);
    Rectangle (*size)(std::string_view bytes);
    void (*decode)(std::string_view bytes, Bitmap& into); // The bitmap has the size already.

    static const PictureFormat* find(std::string_view bytes); // Null for what is no picture.
    static const PictureFormat& of(std::string_view bytes); // Throws instead.
};

std::string encodePng(const Bitmap&);
