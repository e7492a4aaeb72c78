// The client asks for these before a login. updates.json holds what there is.

#include "object/class.h"
#include "object/json.h"
#include "server/command.h"
#include "server/game_server.h"
#include "server/player_peer.h"

static Ref<Map> offered(const Request& request)
{
    const auto json = request.server.files.readIfThere(request.server.files.storage() + "/updates/updates.json");
    return json ? parseJson(*json).to<Ref<Map>>() : record();
}

// An atlas library is three files that begin alike.
static double sizeOf(const Request& request, const Text& name)
{
    double size = 0;
    const std::string folder = request.server.files.storage() + "/updates";
    for (const std::string& file : request.server.files.list(folder))
        if (file == name.view() || file.starts_with(name.string() + "."))
            size += static_cast<double>(request.server.files.read(folder + "/" + file).value_or("").size());
    return size;
}

static const Command versions(11, "获取版本号", [](Request& request) {
    const Ref<Map> updates = offered(request), resources = record(), modules = record();
    for (const auto& [name, update] : *updates)
        (update["类型"] == "AS_Swf" ? modules : resources)->set(name, update["版本"]);
    request.reply->set("资源", resources);
    request.reply->set("AS_Swf", modules->size() > 0 ? Value(modules) : Value(""));
});

static const Command downloads(11, "获取资源信息", [](Request& request) {
    const Ref<Map> updates = offered(request), resources = record();
    double total = 0;
    for (const Value& name : *request.list("资源名")) {
        const Value update = updates->get(name);
        if (update.isAbsent())
            throw Refusal("没有资源：" + name.toText().string());
        const Ref<Map> entry = record({ { "类型", update["类型"] }, { "版本", update["版本"] } });
        double size = 0;
        if (update["类型"] == "数据") {
            entry->set("内容", update["内容"]);
            size = static_cast<double>(writeJson(update["内容"]).size());
        } else {
            entry->set("路径",
                "http://" + request.peer.host() + ":" + std::to_string(request.server.httpPort()) + "/updates/"
                    + update["文件"].toText().string());
            size = sizeOf(request, update["文件"].toText());
        }
        entry->set("大小", size / 1024);
        total += size / 1024;
        resources->set(name, entry);
    }
    request.reply->set("总大小", total);
    request.reply->set("资源", resources);
});
