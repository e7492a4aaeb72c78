// What the connection needs of a running client: a device, the hub and the clock of the display.

#pragma once

#include "device/hand/hand_device.h"
#include "display/stage.h"
#include "net/CMD/commands.h"
#include "net/MgsSocket.h"
#include "object/console.h"
#include "object/json.h"
#include "object/statics.h"
#include "shell/Config.h"
#include "shell/MainManager.h"

#include <gtest/gtest.h>

class Client : public testing::Test {
protected:
    Client()
    {
        Console::onLine = [this](std::string_view line) { log.append(line).append("\n"); };
        MainManager::getInstence()->init(Screen::current().classic);
        Config::NowGpu = make<GpuDisplay>(nullptr, Rectangle{ 0, 0, 1136, 640 }, 1136, 640);
        Config::NowGpu->start();
        socket->CMDHeart = 1;
    }
    ~Client() override { Statics::reset(Lifetime::Run); }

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

    HandDevice device;
    std::string log;
    std::string heard;
    Ref<MgsSocket> socket = MgsSocket::getInstance();
};
