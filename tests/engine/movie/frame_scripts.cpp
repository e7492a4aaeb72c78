// The scripts that lie on the frames of clips, and what they can ask for.

#include "engine/base/Util.h"
#include "engine/fairground.h"
#include "engine/movie/ExecQScript.h"
#include "engine/world/QWorld.h"
#include "object/random.h"

namespace {

struct FrameScripts : Fairground {
    // A clip of as many frames as there are scripts.
    Ref<QMovieClip> play(std::initializer_list<const char*> scripts)
    {
        const Ref<Map> texts = record();
        for (const char* script : scripts)
            texts->set(texts->size(), script);
        library["mcObjs"].set("scripted",
            record({ { "totalFrame", texts->size() }, { "frameTime", 33 }, { "layers", list() },
                { "scriptObj2", texts } }));
        const Ref<QMovieClip> made = make<QMovieClip>(library, "scripted");
        Config::NowGpu->stage->addChild(made);
        return made;
    }
};

} // namespace

TEST_F(FrameScripts, HearWhatHappensToTheirClip)
{
    const char* const script = R"(
        function log(word) { gobj.log = gobj.log + word + " "; }
        function onStart() { log("start"); }
        function onFrame() { log("frame"); }
        function onFrameComplete() { log("complete"); }
        function onUnderAttack(who, area, other, effect) { log(who + effect); return effect == "loud"; }
        function onShake() { log("shake"); }
        function dispose() { log("end"); })";
    ExecQScript::gobj = record({ { "log", "" } });
    const auto take = [] {
        const Text log = ExecQScript::gobj->get("log").text();
        ExecQScript::gobj->set("log", "");
        return log.string();
    };
    const Ref<QMovieClip> clip = play({ script, "function onUnderAttack(a, b, c, d) { return false; }" });
    clip->play();
    device.step(2);
    EXPECT_EQ(take(), "start frame complete frame ");
    EXPECT_TRUE(clip->ecq->onUnderAttack("wolf ", nullptr, nullptr, "loud"));
    EXPECT_FALSE(clip->ecq->onUnderAttack("wolf ", nullptr, nullptr, "low"));
    for (const Value& runner : ExecQScript::execCatch->items)
        runner.call("onShake", {});
    EXPECT_EQ(take(), "wolf loud wolf low shake ");

    library["mcObjs"].set("other",
        record({ { "totalFrame", 1 }, { "frameTime", 33 }, { "layers", list() },
            { "scriptObj2", record({ { 0, "function onFrame() { gobj.log = \"other\"; }" } }) } }));
    clip->setMovieObject(library, "other");
    EXPECT_EQ(take(), "other") << "not what lay on that frame before";
    clip->dispose();
    EXPECT_EQ(ExecQScript::execCatch->length(), 0);
}

TEST_F(FrameScripts, AskTheWorldIfThereIsOne)
{
    const Ref<ExecQScript> exec = play({ "var nothing;" })->ecq;
    EXPECT_TRUE(exec->getWorld().isAbsent());
    EXPECT_EQ(exec->formatPower(3), 3);
    exec->checkWorldBorder();
    exec->setWorldAreaDisable("gate", true);
    exec->playFloorSound("step");

    std::string heard;
    const Value gate = record({ { "disable", false } });
    const Ref<Quad> light = make<Quad>();
    light->name = "擦除光_lamp";
    QWorld::instance = record({ { "powerScale", 2 }, { "lightV", list({ record({ { "d", light } }) }) },
        { "getAreaBorderObjectById", Function([&](const Value& id) { return id == "gate" ? gate : Value(); }) },
        { "checkWorldBorder", Function([&] { heard += "checked "; }) },
        { "removeArea", Function([&](const Value& area) { heard += area == gate ? "removed " : "?"; }) },
        { "playFloorSound", Function([&](const Value& type, const Value& clip) {
             heard += type.text().string() + " " + (clip ? "clip " : "?");
         }) } });
    exec->setWorldAreaDisable("gate", true);
    exec->setWorldAreaDisable("gate", true);
    exec->setWorldAreaDisable("none", true);
    exec->removeWorldArea(exec->getWorldAreaById("gate"));
    exec->playFloorSound("step");
    EXPECT_EQ(heard, "checked removed step clip ");
    EXPECT_EQ(exec->powerScale(), 2);
    EXPECT_EQ(exec->findDisplayByName("擦除光_lamp"), light);
}

TEST_F(FrameScripts, CanBreakAClipIntoItsParts)
{
    const Ref<QMovieClip> root = clip();
    root->gotoAndStop(0);
    const Ref<DisplayObject> part = root->getChildAt(2);
    const double middle = part->getBounds(root.get()).x + part->width() / 2;
    Random::always(0.5);
    ExecQScript::gobj = record({ { "target", root } });
    play({ "function onStart() { exec.apartLogic(gobj.target, 30, -50); }" });
    EXPECT_EQ(part->x(), middle) << "it turns around its middle";
    device.step(1);
    EXPECT_EQ(part->x(), middle + 15);
    EXPECT_LT(part->y(), 0);
    int frames = 1;
    for (; !root->isDispose && frames < 1000; ++frames)
        device.step();
    EXPECT_LT(frames, 300);
    EXPECT_FALSE(root->parent());
}

TEST_F(Fairground, MakesAPersonOfTheClassThatItsClipNames)
{
    library["mcObjs"]["flag"].set("property", record({ { "className", "game.QGameMovieClip" } }));
    const Value person = Util::newPerson("fairground", "flag");
    EXPECT_EQ(person.object()->objectClass().name, std::string("QGameMovieClip"));
    EXPECT_EQ(person["mcName"], "flag");
    library["mcObjs"]["flag"]["property"].set("className", "Nobody");
    expectWarning("没有找到类:Nobody");
    EXPECT_TRUE(Util::newPerson(library, "flag").isAbsent());
    EXPECT_TRUE(Util::newPerson(library).isAbsent()) << "the root names none";
}
