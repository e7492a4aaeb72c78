// The party's way through a mission, from its gate to the settlement. It outlives connections and the server.

#pragma once

#include "server/command.h"

class Run {
public:
    static void begin(Player&, const Value& mission, const Value& merchantsGoods); // Replaces one that was left.
    static bool isOpen(const Player& player) { return player["副本状态"].as<Map>(); }
    explicit Run(Player&); // Refused when no run is open.

    const Value mission; // The mission's id.
    const Value row; // The mission's row in SData_Dungeon.
    const Value state; // "副本状态", from which a client goes on. It is told of it at a login only.
    const Value notes; // What only the server knows.

    int level() const { return row["推荐等级"].integer(); }
    int floor() const { return mission.integer() / 100 % 10; }
    // Notes what happened on a square. Refused when it did before.
    void close(const char* kind, const Value& square, const char* reason);

    // Gives what was found, as far as the bag has room, and tells both parts in the reply. What is left lies there.
    void find(Request&, const Ref<List>& goods, const Value& square);
    Ref<List> lying(const Value& square) const;
    void collect(const Ref<List>& goods); // Notes what a lost run takes back.
    void end();

private:
    Player& m_player;
};

Value missionRow(const Value& id); // Refused when the world has none.
