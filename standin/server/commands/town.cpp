// Who walks about in town.

#include "object/class.h"
#include "server/command.h"
#include "server/data.h"
#include "server/game_server.h"
#include "server/player_peer.h"
#include "server/roles.h"

static const Command neighbours(108, [](Request& request) {
    const Ref<Map> all = dictionary();
    for (const auto& other : request.server.players())
        if (other->player && other->player != &request.player())
            all->set((*other->player)["uid"], record({ { "baseid", Roles::main(*other->player)["baseid"] } }));
    // Whoever was beaten at the end of a floor lives here from then on.
    const Value letters = Data::rules("letters"), maps = Data::rules("maps"),
                groups = Data::table("SData_DungeonMonster");
    for (const auto& [mission, letter] : *letters.to<Ref<Map>>())
        if (request.player()["副本"][mission]["通关"].number() > 0) {
            const Ref<List> fights = maps[mission]["战斗"].to<Ref<List>>();
            if (const Value last = groups[fights->at(fights->length() - 1)]; last["类型"] == "首领")
                all->set(last["队长"], record({ { "baseid", last["队长"] } }));
        }
    request.reply = record({ { "玩家", all } });
});
