// Where the game server is. The connection writes the address that it found into it.

#pragma once

#include "StaticDatas/Table.h"

struct SData_IP final : Table<SData_IP> {
    void construct();
    int getNowPort() const; // Of the command socket.

    Value Dic = data(Replacement::OfAnyVersion);
};
