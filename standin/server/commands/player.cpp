// What the client tells of itself while it runs.

#include "object/class.h"
#include "object/serial.h"
#include "server/command.h"
#include "server/command_numbers.h"
#include "server/player_peer.h"

static void hear(Request& request) { request.reply = nullptr; }

static const Command heartbeat(Heartbeat, hear);
static const Command applicationHeartbeat(ApplicationHeartbeat, hear);
static const Command screen(121, hear); // The screen that the player enters or leaves.

static bool isName(const Value& value) { return value.isText() && !value.text().isEmpty(); }

// A player names himself, but not what he owns.
static bool mayChange(const Text& name, const Value& value)
{
    if (name == "dic_everyday")
        return value.as<Map>();
    return name == "头像" ? value.isNumber() : (name == "nickname" || name == "sex") && isName(value);
}

// The answer is the values as they are then: what the player may not change comes back as it was.
static const Command change(PlayerValues, [](Request& request) {
    Player& player = request.player();
    request.reply = nullptr;
    if (const Ref<Map> wanted = request.values.as<Map>())
        for (const auto& [asked, value] : *wanted) {
            const Text name = asked == "Dic_每日" ? "dic_everyday" : asked.toText();
            player.change(name, mayChange(name, value) ? value : player.values->get(name));
        }
});

static const Command tutorial(120, [](Request& request) {
    if (!isName(request["模块"]) || request["进度"].isAbsent())
        throw Refusal("没有这段指引！");
    const Value progress = deepCopy(request.player()["新手指引进度"]);
    progress.set(request["模块"], request["进度"]);
    request.player().change("新手指引进度", progress);
});
