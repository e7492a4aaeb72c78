#include "engine/sprites/arena.h"

namespace {

// Notes the turning point and the landing from inside the callbacks, because both fall within a
// step and can't be read exactly from outside.
struct Thrown final : QGameSprite {
    void onFall() override { top = jumpY(); }
    void onTouchFloor() override
    {
        // The base class deals with the landing first, and the values are taken after it.
        QGameSprite::onTouchFloor();
        landed = ticks;
        way = x() - 500;
    }
    double top = 0, way = 0;
    int ticks = 0, landed = 0;
};

constexpr const char* still = R"({"totalFrame":1})";

} // namespace

REFLECT(Thrown, QGameSprite);

TEST_F(Arena, WhoIsThrownFliesInAnArcAndLands)
{
    struct Case {
        double xp, yp, gravity, frameScale;
        double top, way;
        int landed;
    };
    // The ways follow from the steps: 43 of 8 make 344, and 26 of 8 * 4/3 make 277.33. In the
    // third case 45 / 1.5 = 30 steps bring the speed to exactly 0 at the top, which must not pass
    // for a landing.
    for (const auto& [xp, yp, gravity, frameScale, top, way, landed] : {
             Case{ 8, -20, 1, 1, -229, 344, 43 }, { 8, -20, 1, 4 / 3.0, 0, 277.33, 26 },
             { 0, -45, 1.5, 1, 0, 0, 63 }, // At the top he has no speed at all.
         }) {
        QMoveLogic::gcfps->fpsScale = frameScale;
        const Ref<Thrown> thrown = sprite<Thrown>(still);
        thrown->zml->setMovie(xp, yp, gravity, 0);
        // ticks begins at 1 and is raised after the step, so onTouchFloor sees the number of the
        // step it runs in.
        for (thrown->ticks = 1; thrown->landed == 0 && thrown->ticks < 100; ++thrown->ticks)
            device.step();
        EXPECT_EQ(thrown->landed, landed);
        EXPECT_NEAR(thrown->way, way, 0.01);
        // A top of 0 in the table means that the height is not compared.
        EXPECT_TRUE(top == 0 || thrown->top == top) << thrown->top;
        EXPECT_EQ(thrown->jumpY(), 0);
        device.step(30);
        EXPECT_FALSE(thrown->zml->isMoveing) << "nobody slides for ever";
        thrown->dispose();
    }
}

TEST_F(Arena, WhoSlidesIsBrakedAndStops)
{
    const Ref<QGameSprite> sliding = sprite(still);
    sliding->zml->setMovie(10, 0, 0, 1);
    std::string steps;
    while (sliding->zml->isMoveing) {
        const double before = sliding->x();
        device.step();
        steps += Value(sliding->x() - before).toText().string() + " ";
    }
    // The braking takes 1 from the speed after each move. The steps add up to 55 and leave him at
    // 555, and 20 unbraked steps of 10 then make 755.
    EXPECT_EQ(steps, "10 9 8 7 6 5 4 3 2 1 ");

    sliding->zml->setMovie(10, 0, 0, 0);
    device.step(20);
    EXPECT_EQ(sliding->x(), 755) << "nothing brakes him";
    sliding->stop();
    device.step();
    EXPECT_EQ(sliding->x(), 755);
    sliding->play();
    sliding->timeScale(0.5);
    EXPECT_EQ(sliding->zml->xp, 5);
    // motion() must give values free of the time scale, as setMovie applies it again. Otherwise 5
    // would become 2.5.
    const auto [xp, yp, gravity, force] = sliding->zml->motion();
    sliding->zml->setMovie(xp, yp, gravity, force);
    EXPECT_EQ(sliding->zml->xp, 5) << "what is handed back is as fast as it was";
    // A scale of 0 makes the speed 0, so the old speed can't be found again from the scaled one
    // alone.
    sliding->zml->timeScale(0);
    sliding->zml->timeScale(0.5);
    EXPECT_NEAR(sliding->zml->xp, 5, 1e-9) << "a standstill takes nothing from it";
    sliding->zml->stopMove();
    EXPECT_FALSE(sliding->zml->isMoveing);
}

TEST_F(Arena, WhatAClipMovesItsFigureByIsSpreadOverItsFrames)
{
    // Frame 6 lies just behind the walking label. Its 500 would show up at once if a pass read one
    // frame too far.
    const Ref<QGameSprite> walker = sprite(R"({"totalFrame":7,"frameLabels":{"待机":{"begin":0,"end":1},
        "走":{"begin":1,"end":6},"rest":{"begin":6,"end":7}},
        "frameMoveObj":{"1":{"x":10},"2":{"x":10},"3":{"x":10},"4":{"x":10},"5":{"x":10},"6":{"x":500}}})");
    for (const double speed : { 0.5, 1.0, 2.0 }) {
        walker->timeScale(speed);
        walker->gotoAndPlayLabel("走");
        for (int tick = 0; tick < 12; ++tick) {
            const double before = walker->x();
            device.step();
            // At half speed the 10 of a frame is shared by two steps. At double speed a step still
            // moves him 10 and not 20. Twelve steps take him over the end of the label, where no
            // jump or gap may appear.
            EXPECT_NEAR(walker->x() - before, speed < 1 ? 5 : 10, 0.1);
        }
    }
    walker->turnDirection();
    const double before = walker->x();
    device.step();
    EXPECT_EQ(walker->x(), before - 10);
}

TEST_F(Arena, BordersHoldWhomTheyShould)
{
    const Ref<QGameSprite> walker = sprite(still);
    walker->halfX = 40;
    int touched = 0;
    walker->addEventListener(QGameSprite::EVENT_BORDER_TOUCH, [&] { ++touched; });
    world->rightBorder = 1000;
    walker->moveToX(990);
    EXPECT_EQ(walker->x(), 990) << "nobody has asked for it";
    walker->isCheckWorldBorder = true;
    world->checkWorldBorder();
    walker->checkBorderWorld();
    // The border holds his edge and not his middle, so 1000 - 40 gives 960, and on the left 0 + 40
    // gives 40.
    EXPECT_EQ(walker->x(), 960);
    walker->moveToX(-50);
    EXPECT_EQ(walker->x(), 40) << "0 is a border";
    EXPECT_EQ(touched, 2);
    world->isCheckLeftBorder = false;
    walker->moveToX(-50);
    EXPECT_EQ(walker->x(), -50);

    // A listener that answers true takes the move over, and he stays where he was.
    walker->moveXListener = [](double x) { return x > 100; };
    walker->moveToX(200);
    EXPECT_EQ(walker->x(), -50);
    walker->moveXListener = nullptr;
    walker->removeFromParent();
    walker->moveToX(200);
    EXPECT_EQ(walker->x(), -50) << "he is not on the display";
}

TEST_F(Arena, AFigureStandsOnItsLineAndLooksTheWayItIsDrawn)
{
    const Ref<QGameSprite> walker = sprite(R"({"totalFrame":1,"pivotX":0,"direction":-1})");
    EXPECT_EQ(walker->gameDirection(), 1);
    EXPECT_EQ(walker->direction(), -1) << "its drawing looks to the left";
    EXPECT_EQ(walker->y(), 600);
    walker->jumpY(-50);
    EXPECT_EQ(walker->y(), 600);
    // The height moves the drawing and leaves y on the line: 600 - 50 is 550.
    EXPECT_EQ(walker->localToGlobal({}).y, 550);
    walker->line(2);
    EXPECT_EQ(walker->y(), 500);
    EXPECT_EQ(walker->scaleY(), 0.85);
    // The change to the other line's layer is made while stepping, not by line() itself.
    device.step(4);
    EXPECT_EQ(walker->parent(), world->mosterSp2);

    world->mcObj.set("dps", 0.5);
    walker->scale(2);
    walker->world(world);
    walker->line(1);
    // The world is set a second time to show that its dps isn't multiplied in twice. His own 2
    // times 0.5 stays 1.
    walker->world(world);
    EXPECT_EQ(walker->scaleY(), 1);
    EXPECT_EQ(walker->scale(), 2) << "the world's scale is not its own";
}
