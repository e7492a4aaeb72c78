// A running display as the game has it, with an atlas library of the test's own and a finger.

#pragma once

#include "assets/atlas/Swf.h"
#include "assets/loaded_assets.h"
#include "device/deflate.h"
#include "device/finger.h"
#include "ui/MyView/LayerGpuManager.h"

class Widgets : public LoadedAssets, protected Finger {
protected:
    explicit Widgets(const HandDevice::Options& options = {}) : LoadedAssets(options), Finger(device)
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

    // What was heard since the last time.
    std::string take() { return std::exchange(heard, {}); }
    Function note(const std::string& what)
    {
        return [this, what] { heard += what + " "; };
    }

    Ref<LayerGpuManager> root;
    Ref<Swf> library;
    std::string heard;
};
