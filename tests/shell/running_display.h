// A device with a running display, the hub and the frame loop. What the client logs is written down.

#pragma once

#include "device/hand/hand_device.h"
#include "display/stage.h"
#include "object/console.h"
#include "object/statics.h"
#include "shell/Config.h"
#include "shell/MainManager.h"

#include <gtest/gtest.h>

class RunningDisplay : public testing::Test {
protected:
    explicit RunningDisplay(const HandDevice::Options& options = {}) : device(options)
    {
        Console::onLine = [this](std::string_view line) { log.append(line).append("\n"); };
        MainManager::getInstence()->init(Screen::current().classic);
        Config::NowGpu = make<GpuDisplay>(nullptr, Rectangle{ 0, 0, 1136, 640 }, 1136, 640);
        Config::NowGpu->start();
    }
    ~RunningDisplay() override { Statics::reset(Lifetime::Run); }

    HandDevice device;
    std::string log;
};
