// A picture that holds many: its parts by name.

#pragma once

#include "display/texture.h"

#include <map>

class TextureAtlas final : public Object {
public:
    // <TextureAtlas><SubTexture name x y width height frameX frameY frameWidth frameHeight rotated
    // scale/></TextureAtlas> Regions are in points of the texture; a part shows at its size divided by its scale.
    // Throws an Error for a description that can't be read.
    void construct(const Ref<Texture>& texture, const Text& description);

    Ref<Texture> getTexture(const Text& name) const; // Null if there is none.
    void collect(std::string_view prefix, std::map<std::string_view, Value>& found) const; // All that begin with it.
    void addRegion(const Text& name, const Rectangle& region, const Rectangle* frame = nullptr, bool isRotated = false,
        double scale = 1);
    void dispose(); // Disposes of the texture too.

    Ref<Texture> texture;

private:
    std::map<std::string, Ref<Texture>, std::less<>> m_parts;
};

template <>
Class& classOf<TextureAtlas>();
