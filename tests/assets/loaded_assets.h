// A running display with its asset manager. The package is the one that was built, unless a test writes its own.

#pragma once

#include "assets/MySourceManager.h"
#include "shell/running_display.h"
#include "warnings.h"

class LoadedAssets : public RunningDisplay {
protected:
    explicit LoadedAssets(const HandDevice::Options& options = {}) : RunningDisplay(options)
    {
        expectWarning("sound "); // The small package has none.
        Config::VerMain = 5.1;
        Swf::init(Config::NowGpu->stage);
        manager = MySourceManager::getInstance();
    }

    void load(std::initializer_list<Value> entries)
    {
        bool isDone = false;
        manager->addTexture(list(entries), [&] { isDone = true; });
        for (int frames = 0; !isDone && frames < 1000; ++frames)
            device.step();
        ASSERT_TRUE(isDone);
    }

    Ref<MySourceManager> manager;
};
