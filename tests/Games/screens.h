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
        topmost<ViewClass_Login>()->busy(true); // Its inputs lie above everything.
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

    using Played::text;
    static std::string text(const Container& in, const char* name)
    {
        const auto* field = find<TextField>(in, name);
        return field ? field->text().string() : "?";
    }

    // The first one whose name begins so, hidden or not.
    template <class T>
    static T* find(const Container& in, const Text& name)
    {
        for (const Ref<DisplayObject>& child : in.children()) {
            if (auto* found = dynamic_cast<T*>(child.get()); found && found->name.startsWith(name))
                return found;
            if (const auto* container = dynamic_cast<const Container*>(child.get()))
                if (T* found = find<T>(*container, name))
                    return found;
        }
        return nullptr;
    }
    Ref<PlayerMain> player;
};
