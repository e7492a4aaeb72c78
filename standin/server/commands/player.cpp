// What the client tells of itself while it runs.

#include "object/class.h"
#include "object/serial.h"
#include "server/command.h"
#include "server/command_numbers.h"
#include "server/player_peer.h"

static void hear(Request& request) { request.reply = nullptr; }

static const Command heartbeat(Heartbeat, hear);
static const Command applicationHeartbeat(ApplicationHeartbeat, hear);
static const Command screen(121, hear); // Which one the player enters or leaves.

// Answered by the change itself.
static const Command change(PlayerValues, [](Request& request) {
    for (const auto& [name, value] : *request.values.to<Ref<Map>>()) {
        if (name == "uid") // It names the account's file.
            throw Refusal("uid不能修改！");
        request.player().change(name == "Dic_每日" ? "dic_everyday" : name.text(), value);
    }
    request.reply = nullptr;
});

static const Command tutorial(120, [](Request& request) {
    const Value progress = deepCopy(request.player()["新手指引进度"]);
    progress.set(request["模块"], request["进度"]);
    request.player().change("新手指引进度", progress);
});
