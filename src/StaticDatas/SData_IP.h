// The game server's address. The connection writes the one that it found into it.

#pragma once

#include "StaticDatas/Table.h"

struct SData_IP final : Table<SData_IP> {
    // "127.0.0.1:53000:53002", the last port being that for HTTP. Whoever starts the game may say so before it starts;
    // that wins over the table.
    static void useServer(const Text& address);

    void construct();
    int getNowPort() const; // The command socket's port.
    Text getHttpAddress() const; // "http://10.0.0.1:53002"

    Value Dic = data(Replacement::OfAnyVersion);

private:
    static inline Text s_given;
    static inline const Statics s_statics{ Lifetime::Run, s_given };
};
