// A running display with its asset manager. The package is the one that was built, unless a test writes its own.

#pragma once

#include "assets/MySourceManager.h"
#include "device/hand/hand_device.h"
#include "display/stage.h"
#include "object/console.h"
#include "object/statics.h"
#include "shell/Config.h"
#include "shell/MainManager.h"
#include "warnings.h"

#include <gtest/gtest.h>

class LoadedAssets : public testing::Test {
protected:
    explicit LoadedAssets(const HandDevice::Options& options = {}) : device(options)
    {
        expectWarning("sound "); // The small package has none.
        Console::onLine = [this](std::string_view line) { log.append(line).append("\n"); };
        Config::VerMain = 5.1;
        MainManager::getInstence()->init(Screen::current().classic);
        Config::NowGpu = make<GpuDisplay>(nullptr, Rectangle{ 0, 0, 1136, 640 }, 1136, 640);
        Config::NowGpu->start();
        Swf::init(Config::NowGpu->stage);
        manager = MySourceManager::getInstance();
    }
    ~LoadedAssets() override { Statics::reset(Lifetime::Run); }

    void load(std::initializer_list<Value> entries)
    {
        bool isDone = false;
        manager->addTexture(list(entries), [&] { isDone = true; });
        for (int frames = 0; !isDone && frames < 1000; ++frames)
            device.step();
        ASSERT_TRUE(isDone);
    }

    HandDevice device;
    std::string log;
    Ref<MySourceManager> manager;
};
