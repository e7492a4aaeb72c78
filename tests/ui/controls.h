// A display with the usual library, a finger and a keyboard. What is heard is written down.

#pragma once

#include "assets/loaded_assets.h"
#include "display/text/native_text.h"
#include "ui/MyView/MyTextInput.h"

#include <sstream>

struct Controls : LoadedAssets {
    explicit Controls(const HandDevice::Options& options = {}) : LoadedAssets(options)
    {
        load({ list({ "SWF_Default", "swf" }) });
        stage = Config::NowGpu->stage;
    }

    Ref<SwfSprite> open(const char* name)
    {
        const Ref<SwfSprite> sprite = manager->getSprFromSwf("SWF_Default", name);
        stage->addChild(sprite);
        return sprite;
    }
    // "p10,10 m20,10 u": press, move and the lift at the last place.
    std::string play(const std::string& gesture)
    {
        heard.clear();
        std::istringstream steps(gesture);
        Point at;
        for (std::string step; steps >> step;) {
            if (step.size() > 1)
                std::sscanf(step.c_str() + 1, "%lf,%lf", &at.x, &at.y);
            device.input(Touch{ 0,
                step[0] == 'p'       ? Touch::Phase::Began
                    : step[0] == 'm' ? Touch::Phase::Moved
                                     : Touch::Phase::Ended,
                at.x, at.y });
            device.step();
        }
        return heard;
    }
    Function note(const std::string& what)
    {
        return Function([this, what](const Value& first, const Value& second) {
            heard += what + first.toText().string() + (second.isAbsent() ? "" : "=" + second.toText().string()) + " ";
        });
    }
    void type(const Ref<MyTextInput>& input, const char* text)
    {
        input->setFocus();
        device.input(TypedText{ text });
        device.step();
        NativeText::clearFocus();
    }

    Ref<Stage> stage;
    std::string heard;
};
