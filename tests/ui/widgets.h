// A running display as the game has it, with an atlas library of the test's own and a finger.

#pragma once

#include "assets/atlas/Swf.h"
#include "assets/loaded_assets.h"
#include "device/deflate.h"
#include "ui/MyView/LayerGpuManager.h"

#include <sstream>

class Widgets : public LoadedAssets {
protected:
    explicit Widgets(const HandDevice::Options& options = {}) : LoadedAssets(options)
    {
        Config::mStage = Screen::current().classic;
        Config::playSpeedTrue = 30;
        Config::TypeFit = Config::Cover;
        Config::stageScaleInfo = record({ { "屏幕w", 1136 }, { "屏幕h", 640 } });
        SwfMovieClip::FPS_default = 30;
        SwfMovieClip::TimeFrame = 1000.0 / 30;
        root = make<LayerGpuManager>();
        Config::NowGpu->stage->addChild(root);
    }
    ~Widgets() override
    {
        if (library)
            library->dispose(true);
    }

    // The library "SWF_Test". Its pictures "img_box" and "img_透明" are squares of 10 by 10.
    void read(const std::string& document)
    {
        const Ref<AssetStore> store = make<AssetStore>();
        for (const char* name : { "img_box", "img_透明" })
            store->addTexture(name, Texture::fromColor(10, 10));
        make<Swf>(make<Bytes>(deflate(document)), store, [this](const Ref<Swf>& made) { library = made; });
        manager->Dic_swf->set("SWF_Test", library);
    }
    // One child in the document.
    static std::string child(const std::string& url, const std::string& name, double x = 0, double y = 0,
        double scaleX = 1, double scaleY = 1)
    {
        std::ostringstream text;
        text << R"({"type":")" << url.substr(0, url.find('_')) << R"(","url":")" << url << R"(","name":")" << name
             << R"(","x":)" << x << R"(,"y":)" << y << R"(,"sx":)" << scaleX << R"(,"sy":)" << scaleY
             << R"(,"skewx":0,"skewy":0,"alpha":1,"index":0})";
        return text.str();
    }

    void touch(Touch::Phase phase, const Point& at)
    {
        device.input(Touch{ 0, phase, at.x, at.y });
        device.step();
    }
    // "p10,10 m30,10 u": press, moves and the lift at the last place, each in a frame. "." waits one.
    void play(const std::string& gesture)
    {
        std::istringstream steps(gesture);
        for (std::string step; steps >> step;) {
            if (step == ".") {
                device.step();
                continue;
            }
            if (step.size() > 1)
                std::sscanf(step.c_str() + 1, "%lf,%lf", &finger.x, &finger.y);
            touch(step[0] == 'p'     ? Touch::Phase::Began
                    : step[0] == 'm' ? Touch::Phase::Moved
                                     : Touch::Phase::Ended,
                finger);
        }
    }
    // What was heard since the last time.
    std::string take() { return std::exchange(heard, {}); }
    Function note(const std::string& what)
    {
        return [this, what] { heard += what + " "; };
    }

    Ref<LayerGpuManager> root;
    Ref<Swf> library;
    std::string heard;
    Point finger;
};
