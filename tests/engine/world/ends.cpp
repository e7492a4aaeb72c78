// The scene that was drawn for the engine, built and left again in the middle of everything.

#include "engine/assets/QAssetManager.h"
#include "engine/base/Util.h"
#include "engine/server/RoleInfo.h"
#include "engine/world/MutilePersonCamera.h"
#include "engine/world/QBackground.h"
#include "engine/world/effects/HitEffectLogic.h"
#include "engine/world/effects/ShowPropLogic.h"
#include "engine/world/effects/TalkBubbleLogic.h"
#include "engine/world/roadside.h"
#include "warnings.h"

struct Worlds : RunningDisplay {
    Worlds()
    {
        const auto loader = QAssetManager::getInstance();
        loader->addLoad("World.qmc", "World", nullptr, nullptr, nullptr, "/assets");
        loader->addLoad("effect.qmc", "other");
        loader->addLoad("qipao.qmc", "qui");
        loader->loadStart();
        for (int frame = 0; frame < 200 && loader->getLibObj("qipao").isAbsent(); ++frame)
            device.step(1);
        expectWarning("声音"); // The small package has none.
    }
    static std::string living()
    {
        std::string all;
        for (const Class* kind : Class::all())
            if (kind->live > 0 && kind->name != "List" && kind->name != "Map" && kind->name != "String")
                all += std::string(kind->name) + " " + std::to_string(kind->live) + "\n";
        return all;
    }
    void liveBriefly(int frames)
    {
        const auto world = make<QWorld>("World");
        Config::NowGpu->stage->addChild(world);
        const auto hero = make<Bystander>("World", "campfire"), foe = make<Bystander>("World", "lantern");
        world->addPerson(hero);
        world->addPerson(foe, 2);
        RoleInfo::getInstance()->user = hero;
        world->flushDepth();
        hero->follow(0.2);
        hero->play();
        world->addAllAutoCameraScale();
        world->gotoCamera(
            "gate", [] {}, nullptr, 0.05);
        world->lightType(3);
        world->shake(5, 1, 0, 1.02);
        world->showEffectText("12", 100, 100);
        world->backCamerScale(1, 0, 0, 500);
        make<HitEffectLogic>()->start(hero, record(), foe, nullptr, nullptr, nullptr, 8, 300);
        const auto speech = make<TalkBubbleLogic>(foe);
        speech->talkBubble("Who is there?");
        ShowPropLogic::getInstance()->show(foe, list());
        device.step(frames);
        if (frames % 2 == 0)
            world->soundWave({ 300, 300 }, 100);
        device.step(1);
        world->dispose();
        speech->dispose();
        RoleInfo::getInstance()->user = nullptr;
    }
};

TEST_F(Worlds, LeaveNothingBehind)
{
    std::string first;
    for (int round = 1; round <= 50; ++round) {
        liveBriefly(round % 7);
        if (round == 5 || round == 50) {
            device.step(60);
            EXPECT_TRUE(Config::NowGpu->isStarted) << "the moment that stood still is over";
            EXPECT_TRUE(QWorld::instance.isAbsent());
            if (round == 5)
                first = living();
        }
    }
    EXPECT_EQ(living(), first);
}

// Whoever hears of something may end the world then and there, and let go of it.
TEST_F(Worlds, EndWhenTheirListenersSaySo)
{
    expectWarning("I was still looking");
    for (int round = 0; round < 24; ++round) {
        Ref<QWorld> world = make<QWorld>("World");
        const Ref<QWorld> kept = round % 2 ? world : nullptr;
        Config::NowGpu->stage->addChild(world);
        const auto hero = make<Bystander>("World", "campfire"), foe = make<Bystander>("World", "lantern");
        world->addPerson(hero);
        world->addPerson(foe, 2);
        device.step(5);
        hero->follow(0.5);
        foe->follow(0.5);
        const Function end = [&] {
            if (const Ref<QWorld> ended = std::exchange(world, nullptr))
                ended->dispose();
        };
        const std::pair<EventDispatcher*, const char*> told[] = { { world.get(), QWorld::EVENT_CAMERA_MOVE },
            { world.get(), QWorld::EVENT_CAMERA_SCALE }, { world->zwc.get(), QWorld::EVENT_CAMERA_MOVE },
            { world->cl.get(), CameraLogic::EVENT_CAMERA_SCALE }, { world->cl.get(), CameraLogic::EVENT_CAMERA_FIN },
            { world.get(), QWorld::EVENT_DISPOSE }, { world->followDisplay.get(), MutilePersonCamera::EVENT_MOVE },
            { hero.get(), Event::REMOVED_FROM_STAGE }, { world.get(), Event::ENTER_FRAME },
            { world.get(), QWorld::EVENT_REMOVE_PERSON } };
        if (const auto one = round / 2; one < std::ssize(told))
            told[one].first->addEventListener(told[one].second, end);
        else if (one == std::ssize(told))
            world->addEventListener(QWorld::EVENT_DISPOSE, [] { throw Error("I was still looking"); });
        else
            world->addAutoCameraListener("gate", end, nullptr);
        world->shake(3, 1, 0, 1.02);
        make<HitEffectLogic>()->start(hero, record(), hero, nullptr, nullptr, nullptr, 2);
        world->gotoCamera("gate", end, nullptr, 0.3);
        device.step(20);
        if (QWorld* const shown = world.get())
            shown->removeGameSprite(foe);
        device.step(20);
        end();
        EXPECT_FALSE(hero->parent()) << round;
        if (kept) {
            kept->moveTo(500, 100);
            kept->showEffectText("late", 1, 1);
        }
        device.step(5);
    }
}

// It does what it is asked, or complains.
static void askForAll(const Value& object)
{
    const auto ask = [](const auto& action) {
        try {
            action();
        } catch (const Error&) {
        }
    };
    const std::vector<Value> given[] = { {}, { 100, 100 }, { "gate", "World" }, { make<Sprite>(), make<Sprite>() } };
    for (const Class* kind = &object.object()->objectClass(); kind; kind = kind->base)
        for (const Member& member : kind->members)
            for (const std::vector<Value>& some : given)
                ask([&] {
                    if (member.call)
                        member.call(member, object.object(), std::span(some));
                    else if (member.set && !some.empty())
                        member.set(object.object(), some[0]);
                    else if (member.get)
                        member.get(object.object());
                });
}

TEST_F(Worlds, HarmNobodyWhoKeepsTheirParts)
{
    expectWarning("");
    std::vector<Value> parts;
    {
        const auto world = make<QWorld>("World");
        Config::NowGpu->stage->addChild(world);
        const auto hero = make<Bystander>("World", "campfire");
        world->addPerson(hero);
        hero->follow(0.5);
        world->lightType(3);
        device.step(3);
        for (const char* part :
            { "zwc", "cl", "followDisplay", "slight", "he", "bgSp", "fBgSp", "floorSp", "hitCheck" })
            parts.push_back(Value(world)[part]);
        parts.push_back(world->bgSp->layers().front());
        world->dispose();
        world->shake(3);
        world->lightType(2);
        world->gotoCamera("gate");
        world->cameraBack();
        world->addFollowCameraDisplay(make<Sprite>());
        world->soundWave({ 300, 300 }, 100);
        world->setMovieObject("World");
    }
    device.step(60);
    EXPECT_TRUE(Config::NowGpu->isStarted);
    for (const Value& part : parts)
        askForAll(part);
    device.step(60);
}

TEST_F(Worlds, SurviveTheirLibrary)
{
    const auto world = make<QWorld>("World");
    Config::NowGpu->stage->addChild(world);
    world->lightType(3);
    device.step(5);
    QAssetManager::getInstance()->disposeAll();
    for (const double x : { 2000, 0 }) {
        world->moveTo(x);
        world->showEffectText("12", 100, 100);
        world->shake(1);
        device.step(30);
    }
    expectWarning("There is no scene");
    world->setMovieObject("World");
    device.step(5);
    world->dispose();
}
