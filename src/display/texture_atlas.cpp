#include "display/texture_atlas.h"

#include <pugixml.hpp>

REFLECT(TextureAtlas, Object, getTexture, texture);

void TextureAtlas::construct(const Ref<Texture>& whole, const Text& description)
{
    texture = whole;
    pugi::xml_document document;
    const pugi::xml_parse_result result = document.load_buffer(description.view().data(), description.view().size());
    const pugi::xml_node atlas = document.child("TextureAtlas");
    if (!result || !atlas)
        throw Error(std::string("the atlas can't be read: ") + (result ? "it lacks its root" : result.description()));
    for (const pugi::xml_node part : atlas.children("SubTexture")) {
        const auto number = [&](const char* name) { return part.attribute(name).as_double(); };
        const Rectangle frame{ number("frameX"), number("frameY"), number("frameWidth"), number("frameHeight") };
        addRegion(part.attribute("name").value(), { number("x"), number("y"), number("width"), number("height") },
            frame.isEmpty() ? nullptr : &frame, part.attribute("rotated").as_bool(),
            part.attribute("scale").as_double(1));
    }
}

void TextureAtlas::addRegion(
    const Text& name, const Rectangle& region, const Rectangle* frame, bool isRotated, double scale)
{
    m_parts[name.string()] = texture->part(region, frame, isRotated, scale);
}

Ref<Texture> TextureAtlas::getTexture(const Text& name) const
{
    const auto found = m_parts.find(name.view());
    return found == m_parts.end() ? nullptr : found->second;
}

void TextureAtlas::collect(std::string_view prefix, std::map<std::string_view, Value>& found) const
{
    for (auto part = m_parts.lower_bound(prefix); part != m_parts.end() && part->first.starts_with(prefix); ++part)
        found.emplace(part->first, part->second);
}

void TextureAtlas::dispose()
{
    m_parts.clear();
    if (texture)
        texture->dispose();
}
