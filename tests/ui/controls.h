// A display with the usual library, a finger and a keyboard. What is heard is written down.

#pragma once

#include "assets/loaded_assets.h"
#include "device/finger.h"
#include "display/text/native_text.h"
#include "ui/MyView/MyTextInput.h"

struct Controls : LoadedAssets {
    explicit Controls(const HandDevice::Options& options = {}) : LoadedAssets(options)
    {
        // The library has to be loaded before open can ask the manager for a sprite.
        load({ list({ "SWF_Default", "swf" }) });
        stage = Config::NowGpu->stage;
    }

    Ref<SwfSprite> open(const char* name)
    {
        const Ref<SwfSprite> sprite = manager->getSprFromSwf("SWF_Default", name);
        stage->addChild(sprite);
        return sprite;
    }
    std::string play(const std::string& gesture) // Gives what was heard meanwhile.
    {
        // Whatever was heard between two gestures is dropped here.
        heard.clear();
        Finger(device).play(gesture);
        return heard;
    }
    Function note(const std::string& what)
    {
        // Writes note("down ") called with btn_ok as "down btn_ok ", and adds a second argument
        // after "=" if there is one. The function keeps this, so it must not be called after the
        // fixture has gone.
        return Function([this, what](const Value& first, const Value& second) {
            heard += what + first.toText().string() + (second.isAbsent() ? "" : "=" + second.toText().string()) + " ";
        });
    }
    void type(const Ref<MyTextInput>& input, const char* text)
    {
        // The field needs the focus before the text arrives, and the step comes before the focus
        // is taken away.
        input->setFocus();
        device.input(TypedText{ text });
        device.step();
        NativeText::clearFocus();
    }

    Ref<Stage> stage;
    std::string heard;
};
