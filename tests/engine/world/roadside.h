// A small world with who may live in it.

#pragma once

#include "engine/world/QWorld.h"
#include "engine/world/WorldSprite.h"
#include "object/json.h"
#include "shell/running_display.h"

// Stands where the world puts him, and notes what else it asks of him.
class Bystander final : public WorldSprite {
public:
    using WorldSprite::line, WorldSprite::world;
    void dispose() override
    {
        m_world = nullptr;
        WorldSprite::dispose();
    }
    double jumpY() const override { return height_; }
    Ref<QWorld> world() const override { return m_world; }
    void world(const Ref<QWorld>& world) override { m_world = world; }
    int gameDirection() const override { return direction(); }
    int line() const override { return m_line; }
    void line(int line) override { m_line = line; }
    double superY() const override { return y() + height_; }
    void moveToX(double x, double = 1, const Value& = nullptr) override
    {
        this->x(x);
        dispatchEventWith(EVENT_SPRITE_MOVE_LISTENER);
        if (isCameraFollow && isFollowCamera && m_world)
            m_world->flushCamera();
    }
    void checkBorderWorld() override { ++checked; }
    double checkWorldBorder(const Value&, double) override { return ++lookedAround, 0; }
    void onAreaIn(const Value& area, bool isInside) override { inArea = isInside ? area : Value(); }
    double getAreaHeight() const override { return 100; }
    double getTop() const override { return superY() - 100; }
    void follow(double speed) override
    {
        isCameraFollow = true;
        m_world->addFollowCameraDisplay(this, speed);
    }
    void stopFollow() override
    {
        isCameraFollow = false;
        m_world->removeFollowCameraDisplay(this);
    }
    bool isThrown() const override { return flies; }
    void holdThrow() override { flies = false; }
    void resumeThrow() override { flies = true; }
    void flushShadowImg() override { }
    void flushShadowPosition() override { ++shadows; }
    void addEventListener2(const Text& type, const Function& listener) override { addEventListener(type, listener); }
    void removeEventListener2(const Text& type, const Function& listener) override
    {
        removeEventListener(type, listener);
    }

    double height_ = 0; // Above the floor, negative.
    bool flies = false;
    int checked = 0, lookedAround = 0, shadows = 0;
    Value inArea;

private:
    Ref<QWorld> m_world;
    int m_line = 0;
};

// A scene that is 768 high, on a screen of 640. `clips` are more records of its library, or others in their place.
struct Roadside : RunningDisplay {
    explicit Roadside(const char* clips = "{}", const HandDevice::Options& options = {}) : RunningDisplay(options)
    {
        const Value records = parseJson(R"({"root":{"screenW":2600,"screenH":768,"floor":600,"floorHeight":120},
            "walker":{"totalFrame":100,"frameTime":33}})");
        const Value own = parseJson(clips);
        for (const auto& [name, clip] : *own.as<Map>())
            records.set(name, clip);
        library.set("mcObjs", records);
        for (const auto& [name, width] : { std::pair{ "tile", 500.0 }, { "ground", 2600.0 }, { "post", 20.0 } })
            library["ts"].set(name, record({ { "t", Texture::fromColor(width, 100) } }));
        world = make<QWorld>(library);
    }
    ~Roadside() override { world->dispose(); }

    void show() { Config::NowGpu->stage->addChild(world); }
    Ref<Bystander> walker(double x = 0, int line = 1)
    {
        const auto made = make<Bystander>(library, "walker");
        world->addPerson(made, line);
        made->x(x);
        made->play();
        return made;
    }

    Value library = record({ { "ts", record() } });
    Ref<QWorld> world;
};
