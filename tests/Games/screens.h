// Screens and their parts, shown over the title to a player whom the test makes up.

#pragma once

#include "Games/Models/PlayerMain.h"
#include "Games/title.h"
#include "assets/MySourceManager.h"
#include "object/json.h"

class Screens : public Title {
protected:
    Screens()
    {
        open();
        player = PlayerMain::getInstance();
    }

    void change(const std::string& json) const { player->valueChanged(parseJson(json)); }
    void load(std::initializer_list<const char*> libraries)
    {
        for (const char* library : libraries)
            MySourceManager::getInstance()->addTexture(list({ list({ library, "swf" }) }));
        ASSERT_TRUE(waitFor([&] {
            return std::ranges::all_of(
                libraries, [](const char* name) { return MySourceManager::getInstance()->isLoaded(name); });
        }));
    }
    // A sprite of a library, on the display.
    static Ref<SwfSprite> show(const char* library, const char* symbol)
    {
        const Ref<SwfSprite> sprite = MySourceManager::getInstance()->getSprFromSwf(library, symbol);
        LayerGpuManager::instance->LayerTop->addChild(sprite);
        return sprite;
    }

    Ref<PlayerMain> player;
};
