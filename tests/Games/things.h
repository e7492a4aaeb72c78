// A player with things, and the page of the usual library that shows them.

#pragma once

#include "Games/Models/PlayerMain.h"
#include "Games/Models/views/things/IconModel.h"
#include "Games/title.h"
#include "StaticDatas/tables.h"
#include "assets/MySourceManager.h"
#include "object/json.h"

// Brings the device to the title screen, loads the icon libraries and sets up an empty bag, so
// that a test can add things and look at their icons on page. The small tables replace the real
// ones before open(), which keeps names and prices independent of the game's data.
class Things : public Title {
protected:
    Things()
    {
        tables::replace(
            "SData_Misc", parseJson(R"({"201":{"名称":"生命药剂","类型":"药剂","售价":10,"图标":"img_药剂_红"},
                "502":{"名称":"红玉","类型":"宝石","等级":2}})"));
        tables::replace("SData_Weapon", parseJson(R"({"1":{"名称":"长剑","等级":1,"图标":"img_武器_剑1"}})"));
        open();
        LayerGpuManager::instance->LayerView->removeChildren(0, -1, true); // Its inputs lie above all windows.
        // The callback writes to this local variable, so the constructor has to wait for it before
        // it returns. EXPECT is used because ASSERT contains a return and cannot stand in a
        // constructor.
        bool isLoaded = false;
        const Ref<List> icons = list();
        for (const char* library : { "SWF_IconWea", "SWF_IconArm", "SWF_IconItem", "SWF_IconMat" })
            icons->add(list({ library, "swf" }));
        MySourceManager::getInstance()->addTexture(icons, [&] { isLoaded = true; });
        EXPECT_TRUE(waitFor([&] { return isLoaded; }));
        page = MySourceManager::getInstance()->getSprFromSwf("SWF_Default", "spr_things");
        LayerGpuManager::instance->LayerTop->addChild(page);
        page->touchable(true);
        // The bag starts empty with two pages and 20 slots.
        change(R"({"背包":{"页数":2,"容量":20,"详情":{}}})");
    }

    // Takes the same form of changes as the record itself, so only the named parts need to be
    // given.
    static void change(const std::string& changes) { player()->valueChanged(parseJson(changes)); }
    // Puts things into slots of the bag: {"1": {"类型": "道具", "内容": {...}}}, or "删除".
    static void put(const std::string& slots) { change(R"({"修改背包":)" + slots + "}"); }
    static Ref<PlayerMain> player() { return PlayerMain::getInstance(); }

    static Ref<Object> thing(const std::string& info) { return player()->getObjByInfo(parseJson(info)); }

    // What a number made of pictures shows.
    static std::string shown(const Ref<Container>& sprite, const char* name)
    {
        const Ref<DisplayObject> number = find(sprite, name);
        return number ? Value(number)["NowStr"].text().string() : "none";
    }
    // Compares only the beginning of the name and only direct children. With several matches the
    // first child wins.
    static Ref<DisplayObject> find(const Ref<Container>& sprite, const std::string& start)
    {
        for (const Ref<DisplayObject>& child : sprite->children())
            if (child->name.startsWith(start))
                return child;
        return nullptr;
    }

    Ref<SwfSprite> page;
};
