// A library that has each kind of element once (fairground.json), and what its clips tell.

#pragma once

#include "assets/own_package.h"
#include "engine/assets/QAssetManager.h"
#include "engine/movie/QMovieClip.h"
#include "object/json.h"
#include "object/serial.h"

#include <fstream>
#include <sstream>

struct Fairground : OwnPackage {
    Fairground()
    {
        std::ifstream file(std::filesystem::path(__FILE__).parent_path() / "fairground.json");
        std::stringstream text;
        text << file.rdbuf();
        put("assets/fairground/fairground.qmc", serialize(text.str()));
        put("assets/fairground/fairground/sheet.xml", R"(<A imagePath="sheet.png">
            <S name="pennant" x="0" y="0" width="20" height="20"/><S name="left" x="20" y="0" width="20" height="20"/>
            <S name="right" x="40" y="0" width="20" height="20"/><S name="spark" x="0" y="20" width="8" height="8"/></A>)");
        put("assets/fairground/fairground/sheet.png", picture(0xFFFFFFFF, 64));
        load({ list({ "fairground", "qmc" }) });
        library = QAssetManager::getInstance()->getLibObj("fairground");
    }

    ~Fairground() override { Config::NowGpu->stage->removeChildren(0, -1, true); }

    Ref<QMovieClip> clip(const char* name = "root")
    {
        const Ref<QMovieClip> made = make<QMovieClip>(library, name, 1, true);
        for (const char* event : { QMovieClip::EVENT_MC_PROP, QMovieClip::EVENT_ADD_MOVIE_CLIP,
                 QMovieClip::EVENT_MC_NAME, QMovieClip::EVENT_MOVE, QMovieClip::EVENT_AREA,
                 QMovieClip::EVENT_FRAME_INFO, QMovieClip::EVENT_FRAME_COMPLETE })
            made->addEventListener(event, [this, event = std::string(event)](const Ref<Event>& told) {
                const auto* display = told->data.as<DisplayObject>();
                heard += event + " "
                    + (display ? std::string(display->objectClass().name) + ":" + display->name.string()
                            : told->data.isObject()
                            ? writeJson(told->data["cfo"].isAbsent() ? told->data : told->data["cfo"]["mcName"])
                            : told->data.toText().string())
                    + "\n";
            });
        made->addEventListener(QMovieClip::EVENT_ENTER_FRAME,
            [this, shown = made.get()] { heard += "frame " + std::to_string(shown->currFrame) + "\n"; });
        Config::NowGpu->stage->addChild(made);
        return made;
    }
    void add(const char* name, const char* record) { library["mcObjs"].set(name, parseJson(record)); }
    std::string take() { return std::exchange(heard, {}); }
    std::string frames() // Takes only what was heard of frames.
    {
        std::string all, line;
        for (std::istringstream lines(take()); std::getline(lines, line);)
            if (line.starts_with("frame "))
                all += line.substr(6) + " ";
            else if (line.starts_with("qframeComplete "))
                all += line.substr(15) + " ";
        return all;
    }

    Value library;
    std::string heard;
};
