#include "engine/assets/UNTexture.h"

#include <pugixml.hpp>

REFLECT(UNTexture, Object, unTexture, imagePath);

static pugi::xml_document read(const Text& description)
{
    pugi::xml_document document;
    const auto result = document.load_buffer(description.view().data(), description.view().size());
    if (!result || !document.document_element())
        throw Error(std::string("A picture's description can't be read: ") + result.description());
    return document;
}

Text UNTexture::imagePath(const Text& description)
{
    return read(description).document_element().attribute("imagePath").as_string();
}

void UNTexture::unTexture(const Ref<Texture>& whole, const Text& description, const Ref<Map>& ts, double scale)
{
    const pugi::xml_document document = read(description);
    const pugi::xml_node root = document.document_element();
    for (pugi::xml_node element = root.last_child(); element; element = element.previous_sibling()) {
        const Text name = element.attribute("name").as_string();
        if (element.type() != pugi::node_element || name.isEmpty())
            continue;
        const auto number = [&](const char* key) {
            const double value = Value(element.attribute(key).as_string()).number();
            return std::isfinite(value) ? value : 0;
        };
        const Rectangle region{ number("x") / scale, number("y") / scale, number("width") / scale,
            number("height") / scale };
        const Rectangle frame{ -number("fx"), -number("fy"), number("fw"), number("fh") };
        const double shownWidth = number("sw");
        const Ref<Texture> part = whole->part(region, frame.width > 0 ? &frame : nullptr, false,
            shownWidth > 0 && region.width > 0 ? region.width / shownWidth : 1);
        ts->set(name, record({ { "t", part }, { "rect", region }, { "src_t", whole } }));
    }
}
