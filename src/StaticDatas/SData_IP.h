// Where the game server is. The connection writes the address that it found into it.

#pragma once

#include "StaticDatas/Table.h"

struct SData_IP final : Table<SData_IP> {
    void construct();
    int getNowPort() const; // Of the command socket.
    Text getHttpAddress() const; // "http://10.0.0.1:53002"

    Value Dic = data(Replacement::OfAnyVersion);
};
