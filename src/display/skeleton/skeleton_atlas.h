// The pictures of a skeleton's parts by name: regions of a few pages.

#pragma once

#include "display/texture.h"

#include <map>

class SkeletonAtlas final : public Object {
public:
    // The text that editors of skeletons export beside the pages. `pages`: the texture of each page that it names.
    // Throws an Error for a text that can't be read and for a page that is missing.
    void construct(const Text& description, const Value& pages);
    void dispose(); // Disposes of the pages too.

    struct Region {
        Ref<Texture> page;
        Matrix places; // Maps the whole picture, 0 to 1 both ways, to the page, 0 to 1.
        Rectangle content; // What packing left of the picture, 0 to 1 of it.
    };
    const Region* find(std::string_view name) const; // Null if there is none.

private:
    std::map<std::string, Region, std::less<>> m_regions;
};

template <>
Class& classOf<SkeletonAtlas>();
