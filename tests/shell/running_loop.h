// A device with the frame loop on it, and what functions were heard there.

#pragma once

#include "device/hand/hand_device.h"
#include "display/stage.h"
#include "object/statics.h"
#include "shell/MainManager.h"

#include <gtest/gtest.h>

class RunningLoop : public testing::Test {
protected:
    RunningLoop() { loop->init(Screen::current().classic); }
    ~RunningLoop() override { Statics::reset(Lifetime::Run); }

    std::string heardIn(int frames)
    {
        heard.clear();
        device.step(frames);
        return heard;
    }
    Function hearing(std::string name)
    {
        return [this, name] { heard += name; };
    }

    HandDevice device;
    Ref<MainManager> loop = MainManager::getInstence();
    std::string heard;
    Function a = hearing("a");
    Function b = hearing("b");
};
