#include "engine/sprites/JumpLineLogic.h"
#include "engine/sprites/arena.h"

namespace {

constexpr const char* body = R"({"totalFrame":4,"frameLabels":{"待机":{"begin":0,"end":2},"走":{"begin":2,"end":4}},
    "areaObject":{"0":[{"type":1,"areaType":3,"x":-20,"y":-100,"w":40,"h":100,"fNum":3}]}})";

struct Surroundings : Arena {
    Value area(const char* json)
    {
        const Value made = parseJson(json);
        world->areaBorders->add(record({ { "place", list({ made }) } }));
        return made;
    }
};

} // namespace

TEST_F(Surroundings, PushOutWhoeverIsInThem)
{
    const Ref<QGameSprite> actor = sprite(body);
    EXPECT_EQ(actor->checkWorldBorder(), 0);
    area(R"({"x":510,"y":0,"x2":600,"y2":700,"isPush":true})");
    EXPECT_EQ(actor->checkWorldBorder(), -10);
    area(R"({"x":400,"y":0,"x2":495,"y2":700,"isPush":true})");
    EXPECT_EQ(actor->checkWorldBorder(), 15) << "the deepest one counts";
    area(R"({"x":400,"y":0,"x2":560,"y2":700,"isPush":true,"line":2})");
    EXPECT_EQ(actor->checkWorldBorder(), 15) << "that is on the other line";
    EXPECT_TRUE(actor->checkNoJumpLine());
    actor->removeFromParent();
    EXPECT_EQ(actor->checkWorldBorder(), 0);
}

TEST_F(Surroundings, TellWhoComesAndGoes)
{
    const Ref<QGameSprite> actor = sprite(body);
    const Value door = area(R"({"x":600,"y":0,"x2":700,"y2":700,"isAction":true,"o":{"id":"door_open"}})");
    std::string heard;
    for (const char* event : { QGameSprite::EVENT_WORLD_AREA_IN, QGameSprite::EVENT_WORLD_AREA_OUT })
        actor->addEventListener(event, [&, event](const Ref<Event>&, const Value& area) {
            heard += std::string(event).substr(17) + area["o"]["id"].text().string() + " ";
        });
    const auto at = [&](double x) {
        actor->moveToX(x);
        actor->checkWorldBorder();
        return heard;
    };
    EXPECT_EQ(at(500), "");
    EXPECT_EQ(at(620), "INdoor_open ");
    EXPECT_EQ(at(630), "INdoor_open ");
    door.set("disable", true);
    EXPECT_EQ(at(630), "INdoor_open OUTdoor_open ");
}

TEST_F(Surroundings, AGateOpensBeforeWhoeverTheCameraFollows)
{
    const Ref<QGameSprite> actor = sprite(body);
    const Value gate
        = parseJson(R"({"x":600,"y":0,"x2":700,"y2":700,"w":100,"isAction":true,"o":{"id":"传送门_east"}})");
    world->areaBorders->add(record({ { "传送门_east", list({ gate }) } }));
    const auto opensAt = [&](double x) {
        actor->moveToX(x);
        actor->checkWorldBorder();
        return world->setTouchPoint({ 650, 0 });
    };
    EXPECT_FALSE(opensAt(650)) << "the camera follows nobody";
    actor->follow();
    EXPECT_FALSE(opensAt(500));
    EXPECT_TRUE(opensAt(650)) << "at the scene's end no layer moves when he does";
}

TEST_F(Surroundings, AMoveTellsHowMuchOfItWasRefused)
{
    const Ref<QGameSprite> actor = sprite(body);
    actor->isCheckWorldBorder = true;
    world->rightBorder = 550;
    EXPECT_EQ(actor->addOppsitMove(50), -20);
    EXPECT_EQ(actor->addOppsitMove(0), 0);
}

TEST_F(Surroundings, WhoIsSuckedInComesFreeAgain)
{
    const auto clip = [](const char* labels) {
        return std::string(
                   R"({"totalFrame":4,"areaObject":{"0":[{"type":1,"areaType":4,"x":0,"y":-60,"w":20,"h":20,"fNum":3}]},
            "frameLabels":)")
            + labels + "}";
    };
    const Ref<QGameSprite> actor
        = sprite(clip(R"({"待机":{"begin":0,"end":2},"吸":{"begin":2,"end":4,"e_label":"待机"}})").c_str());
    const Ref<QGameSprite> victim
        = sprite(clip(R"({"待机":{"begin":0,"end":2},"被吸中":{"begin":2,"end":4,"e_label":"待机"}})").c_str(), 800);
    victim->jumpY(-40);
    actor->hitGotoAndPlayLabel(victim, "吸");
    device.step(10);
    EXPECT_EQ(victim->currPlayLabel(), "被吸中");
    device.step(7);
    EXPECT_NEAR(victim->x(), 500, 0.01);
    EXPECT_NEAR(victim->jumpY(), 0, 0.01);
    device.step(3);
    EXPECT_EQ(victim->currPlayLabel(), "待机") << "it has no label for the end";
    EXPECT_EQ(actor->currPlayLabel(), "待机");
}

TEST_F(Surroundings, CrossingToTheOtherLineTakesItsTime)
{
    const Ref<QGameSprite> actor = sprite(body);
    const Ref<JumpLineLogic> way = make<JumpLineLogic>(actor);
    const double floor = (world->line1 - world->line2) / world->powerScale();
    way->jump(1);
    EXPECT_EQ(actor->currPlayLabel(), "走");
    EXPECT_EQ(actor->currType, 3) << "nobody can strike him";
    way->jump(1);
    const int ticks = static_cast<int>(floor * 0.004 * 30);
    device.step(ticks - 1);
    EXPECT_EQ(actor->line(), 1);
    EXPECT_FALSE(actor->isCheckBorder);
    device.step(3);
    EXPECT_EQ(actor->line(), 2);
    EXPECT_EQ(actor->y(), 500);
    EXPECT_EQ(actor->jScale(), 0.85);
    EXPECT_EQ(actor->currType, 0);
    EXPECT_TRUE(actor->isCheckBorder) << "a second jump on the way has not changed it";
    device.step(4);
    way->jump();
    device.step(ticks / 2 + 3);
    EXPECT_EQ(actor->line(), 1);
    EXPECT_EQ(actor->jScale(), 1);
    actor->timeScale(0);
    way->jump();
    device.step(ticks / 2 + 3);
    EXPECT_EQ(actor->line(), 2) << "he arrives though time stands still for him";
}
