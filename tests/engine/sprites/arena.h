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
        world->addGameSprite(made);
        world->flushDepth();
        made->play();
        return made;
    }

    Ref<QWorld> world;
};
