// A player without a screen, who asks the server and hears what it changes.

#pragma once

#include "net/game_client.h"
#include "server/asking.h"

class Served : public GameClient, protected Asking {
protected:
    explicit Served(const char* start = "new") : GameClient(start), Asking(device) { enter(); }

    ::Player& account() { return *server.accounts.find("小明"); }
};
