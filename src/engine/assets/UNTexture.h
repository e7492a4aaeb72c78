// Cuts the picture of an engine library into its parts.

#pragma once

#include "display/texture.h"

class UNTexture : public Object {
public:
    // Each element of `description` becomes an entry { t: texture, rect: its region, src_t: the whole } in `ts`. The
    // first of a name holds. Throws an Error for a description that can't be read.
    static void unTexture(const Ref<Texture>& whole, const Text& description, const Ref<Map>& ts, double scale);
    static Text imagePath(const Text& description); // The picture's file.
};

template <>
Class& classOf<UNTexture>();
