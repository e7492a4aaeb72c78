#include "server/data.h"

#include "object/class.h"
#include "object/json.h"

#include <string_view>
#include <utility>

static constexpr std::pair<std::string_view, std::string_view> files[] = {
#include "server_data.inc"
};

Ref<Map> Data::newPlayer()
{
    for (const auto& [name, json] : files)
        if (name == "new_player")
            return parseJson(json).to<Ref<Map>>();
    return nullptr;
}

std::optional<std::string> Data::page(std::string_view path)
{
    for (const auto& [name, html] : files)
        if (name.ends_with(".html") && path == "/" + std::string(name))
            return std::string(html);
    return std::nullopt;
}

Ref<Map> Data::tables()
{
    const Ref<Map> tables = dictionary();
    for (const auto& [name, json] : files)
        if (name.starts_with("tables/"))
            tables->set(name.substr(7), parseJson(json));
    return tables;
}
