#include "server/data.h"

#include "object/class.h"
#include "object/json.h"

#include <string_view>
#include <utility>

static constexpr std::pair<std::string_view, std::string_view> files[] = {
#include "server_data.inc"
};

static Value file(const std::string& wanted)
{
    for (const auto& [name, json] : files)
        if (name == wanted)
            return parseJson(json);
    throw Error("the server has no file " + wanted);
}

std::optional<std::string> Data::page(std::string_view path)
{
    for (const auto& [name, html] : files)
        if (name.ends_with(".html") && path == "/" + std::string(name))
            return std::string(html);
    return std::nullopt;
}

Ref<Map> Data::newPlayer() { return file("new_player").to<Ref<Map>>(); }

Value Data::table(std::string_view name) { return file("tables/" + std::string(name)); }

Ref<Map> Data::tables()
{
    const Ref<Map> tables = dictionary();
    for (const auto& [name, json] : files)
        if (name.starts_with("tables/"))
            tables->set(name.substr(7), parseJson(json));
    return tables;
}
