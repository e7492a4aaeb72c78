// A running client with its connection. What it is answered is written down.

#pragma once

#include "net/CMD/commands.h"
#include "net/MgsSocket.h"
#include "object/json.h"
#include "shell/running_display.h"

class Client : public RunningDisplay {
protected:
    Client() { socket->CMDHeart = 1; }

    void connect(int port)
    {
        socket->connectF("127.0.0.1", port);
        device.step();
        ASSERT_EQ(socket->nowFlag, "连接");
    }

    // Writes down the answer as "NAME:JSON ".
    Function hear(const std::string& name)
    {
        return [this, name](const Value& answer) { heard += name + ":" + writeJson(answer) + " "; };
    }
    std::string takeHeard() { return std::exchange(heard, ""); }

    std::string heard;
    Ref<MgsSocket> socket = MgsSocket::getInstance();
};
