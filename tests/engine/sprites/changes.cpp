#include "engine/sprites/arena.h"

namespace {

struct Hero final : QGameSprite {
    bool isPerson() const override { return true; }
};

struct Changes : Arena { };

constexpr const char* labels
    = R"({"totalFrame":4,"frameLabels":{"待机":{"begin":0,"end":2},"变":{"begin":2,"end":4}}})";

} // namespace

REFLECT(Hero, QGameSprite);

TEST_F(Changes, TheNewOneTakesTheOldOnesPlace)
{
    const Ref<QGameSprite> old = sprite(labels, 640);
    old->name = "ward";
    old->group = "us";
    old->turnLeft();
    old->y(560);
    old->follow();
    old->fightData(parseJson(R"({"group":"us","hp":70})"));
    int moves = 0;
    const Function onMove = [&] { ++moves; };
    old->addEventListener2(QGameSprite::EVENT_SPRITE_MOVE_LISTENER, onMove);
    Ref<QGameSprite> made;
    Text given;
    old->shapeshift(
        "变", nullptr, nullptr, "Hero",
        [&](const Ref<QGameSprite>& hero, const Text& word) {
            made = hero;
            given = word;
        },
        list({ "word" }));
    EXPECT_EQ(old->currPlayLabel(), "变");
    EXPECT_FALSE(made);
    device.step(3);
    ASSERT_TRUE(made);
    EXPECT_EQ(given, "word");
    EXPECT_TRUE(old->isDispose);
    EXPECT_EQ(world->persons->items, (std::vector<Value>{ made }));
    EXPECT_EQ(made->x(), 640);
    EXPECT_EQ(made->y(), 560) << "beside his line";
    EXPECT_EQ(made->gameDirection(), -1);
    EXPECT_EQ(made->group + made->name, "usward");
    EXPECT_EQ(made->hp, 70);
    EXPECT_TRUE(made->isMainFollow());
    moves = 0;
    made->moveToX(650);
    EXPECT_EQ(moves, 1);
    made->removeEventListener2(QGameSprite::EVENT_SPRITE_MOVE_LISTENER, onMove);
    made->moveToX(660);
    EXPECT_EQ(moves, 1);
}

TEST_F(Changes, OnlyFightersCanBeBecome)
{
    const Ref<QGameSprite> old = sprite(labels);
    for (const char* name : { "QGameSprite", "QMovieClip", "Nobody" }) {
        old->shapeshift("none", nullptr, nullptr, name);
        EXPECT_FALSE(old->isDispose) << name;
        EXPECT_EQ(world->worldSprites->length(), 1);
    }
}

TEST_F(Changes, EffectsInAFigureStayBehindInTheWorld)
{
    const Value clips = parseJson(R"({"root":{"totalFrame":2,"frameTime":33,"pivotX":0,"layers":[[
        {"frameNum":0},{"libName":"flash","mcName":"特效_1","x":30,"y":-40,"frameNum":0}]]},
        "flash":{"totalFrame":3,"frameTime":33,"layers":[]}})");
    const Ref<QGameSprite> figure = make<QGameSprite>(record({ { "mcObjs", clips } }));
    figure->x(500);
    world->addGameSprite(figure);
    world->flushDepth();
    figure->gotoAndStop(1);
    const Ref<DisplayObject> flash = world->mosterSp->getChildAt(1);
    ASSERT_TRUE(flash);
    EXPECT_EQ(figure->numChildren(), 0);
    EXPECT_EQ(flash->x(), 530);
    figure->moveToX(700);
    device.step();
    EXPECT_EQ(flash->x(), 530);
    device.step(3);
    EXPECT_FALSE(flash->parent()) << "it goes when it has played";
}

TEST_F(Changes, TheMarkOfATaskIsAboveHim)
{
    const Ref<QGameSprite> figure = sprite(labels);
    figure->missionObj(parseJson(R"({"name":"find the cat"})"));
    const Ref<QMovieClip> mark = figure->followTipD;
    ASSERT_TRUE(mark);
    figure->moveToX(640);
    EXPECT_EQ(mark->x(), 640);
    EXPECT_EQ(mark->parent(), figure->parent());
    figure->isGetWorkering = true; // A worker sends its frames one by one.
    figure->missionObj(parseJson(R"({"name":"find the bird"})"));
    EXPECT_EQ(figure->followTipD, mark);
    figure->isGetWorkering = false;
    figure->dispatchEventWith(QMovieClip::EVENT_MC_FRAME_GET_WORKER_FIN);
    const Ref<QMovieClip> next = figure->followTipD;
    EXPECT_NE(next, mark);
    figure->dispatchEventWith(QMovieClip::EVENT_MC_FRAME_GET_WORKER_FIN);
    EXPECT_EQ(figure->followTipD, next) << "it does not begin anew with each";
    figure->missionObj(parseJson(R"({"name":""})"));
    EXPECT_FALSE(figure->followTipD || next->parent());

    const Ref<QGameSprite> late = make<QGameSprite>(figure->libObj);
    late->missionObj(parseJson(R"({"name":"find the dog"})"));
    world->addGameSprite(late);
    device.step(5);
    EXPECT_EQ(world->mosterSp->getChildIndex(late->followTipD), world->mosterSp->getChildIndex(late) + 1);
}
