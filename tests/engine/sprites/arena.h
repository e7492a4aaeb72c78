// A world with two lines of floor at 600 and 500 of 768, and sprites from records in it. Frames last as long as those
// for which movements are made.

#pragma once

#include "assets/own_package.h"
#include "engine/sprites/QGameSprite.h"
#include "object/json.h"

struct Arena : OwnPackage {
    Arena()
    {
        QMoveLogic::gcfps = make<GetCurrFPS>();
        Config::NowGpu->clock->remove(QMoveLogic::gcfps);
        world = make<QWorld>(
            parseJson(R"({"mcObjs":{"root":{"screenW":2600,"screenH":768,"floor":600,"floorHeight":120}}})"));
        Config::NowGpu->stage->addChild(world);
    }
    ~Arena() override { world->dispose(); }

    // He stands at x 500 and plays. The record has no frames but what it says.
    template <class T = QGameSprite>
    Ref<T> sprite(const char* clip, double x = 500)
    {
        const Value root = parseJson(clip);
        if (root["frameTime"].isAbsent())
            root.set("frameTime", 33);
        root.set("layers", list());
        const Ref<T> made = make<T>(record({ { "mcObjs", record({ { "root", root } }) } }));
        made->x(x);
        if (made->isPerson())
            world->addPerson(made);
        else
            world->addGameSprite(made);
        world->flushDepth();
        made->play();
        return made;
    }

    // He has labels of two frames each: {"待机":{},"轻拳":{...}}. Beside what a record says, its first frame may have
    // `areas`, which last as long as it, and a `script`.
    template <class T = QGameSprite>
    Ref<T> actor(const char* labels, double x = 500)
    {
        return sprite<T>(clipOf(parseJson(labels)).c_str(), x);
    }

    // The labels that follow each other meanwhile.
    std::string watch(const Ref<QGameSprite>& actor, int ticks)
    {
        std::string all;
        Text label;
        while (ticks-- > 0) {
            device.step();
            if (actor->isDispose)
                return all + " gone";
            if (actor->currPlayLabel() == label)
                continue;
            label = actor->currPlayLabel();
            all += (all.empty() ? "" : " ") + label.string();
        }
        return all;
    }

    Ref<QWorld> world;

private:
    static std::string clipOf(const Value& labels)
    {
        const Ref<Map> areas = record(), scripts = record();
        int frame = 0;
        for (const auto& [name, label] : *labels.as<Map>()) {
            if (const auto* own = label["areas"].as<List>()) {
                for (const Value& area : own->items) {
                    area.set("fNum", 1);
                    area.set("l", name);
                }
                areas->set(frame, label["areas"]);
            }
            if (const Value script = label["script"]; !script.isAbsent())
                scripts->set(frame, script);
            label.set("begin", frame);
            label.set("end", frame += 2);
        }
        return writeJson(record({ { "totalFrame", frame }, { "pivotX", 0 }, { "frameLabels", labels },
            { "areaObject", areas }, { "scriptObj", scripts } }));
    }
};
