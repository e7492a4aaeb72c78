// What the client tells of itself while it runs.

#include "object/class.h"
#include "object/serial.h"
#include "server/command.h"
#include "server/command_numbers.h"
#include "server/player_peer.h"

#include <algorithm>

static void hear(Request& request) { request.reply = nullptr; }

static const Command heartbeat(Heartbeat, hear);
static const Command applicationHeartbeat(ApplicationHeartbeat, hear);
static const Command screen(121, hear); // Which one the player enters or leaves.

// Answered by the values as they are then. A player names himself, but not what he owns.
static const Command change(PlayerValues, [](Request& request) {
    static constexpr std::string_view free[] = { "nickname", "头像", "sex", "dic_everyday" };
    Player& player = request.player();
    request.reply = nullptr;
    for (const auto& [asked, value] : *request.values.to<Ref<Map>>()) {
        const Text name = asked == "Dic_每日" ? "dic_everyday" : asked.toText();
        const bool isFree = std::ranges::find(free, name.view()) != std::end(free);
        player.change(name, isFree ? value : player.values->get(name));
    }
});

static const Command tutorial(120, [](Request& request) {
    const Value progress = deepCopy(request.player()["新手指引进度"]);
    progress.set(request["模块"], request["进度"]);
    request.player().change("新手指引进度", progress);
});
