// Pictures that stay packed on the GPU, as KTX files hold them: a quarter of the memory, an eighth without alpha.

#pragma once

#include "display/geometry.h"

#include <string_view>
#include <vector>

struct CompressedPicture {
    struct Level { // Each level is half as large as the one before.
        int width;
        int height;
        std::string_view blocks; // The level's part of the file.
    };

    static bool matches(std::string_view file);
    // Throws an Error on a damaged file, and for what not every GPU can read: only ETC1 and ETC2 are safe. The colours
    // of one with alpha must be premultiplied.
    static CompressedPicture read(std::string_view file);

    unsigned format = 0; // The format's number in OpenGL.
    std::vector<Level> levels;
};
