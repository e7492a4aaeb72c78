/*
 * Builds small clips from JSON whose scriptObj holds records by frame number, then steps the
 * device and checks what a frame's record does to its actor. The records throw him, change his
 * state or open a way into a follow-up label. Going to a label runs the record of its first frame
 * at once, and later records take effect as the steps reach their frames. The last test drives
 * throws from powerFrameObject instead of the clip.
 */
#include "engine/sprites/arena.h"

namespace {

struct Frames : Arena { };

} // namespace

TEST_F(Frames, ActOncePerPass)
{
    const Ref<QGameSprite> actor = sprite(R"({"totalFrame":4,"frameLabels":{"待机":{"begin":0,"end":1},
        "blow":{"begin":1,"end":4}},"scriptObj":{"1":{"px":10,"py":-24,"p_o":{"gravity":2.4}},"2":{"n_c":true},
        "3":{"n_h":true,"sx":-7,"o_info":{"技能":"cut"}}}})");
    const double power = world->powerScale();
    std::string thrown;
    actor->addEventListener(QGameSprite::EVENT_POWER_LISTENER, [&](const Ref<Event>&, const Value& motion) {
        // Dividing by the world's power scale gives back the number in the record, so the text is
        // -24 whatever the scale is.
        thrown += Value(motion["py"].number() / power).toText().string();
    });
    actor->isHoleMovie = true;
    // A hit holds him in the frame in which the label begins: the throw waits for him.
    actor->stop();
    actor->gotoAndPlayLabel("blow");
    EXPECT_EQ(thrown, "-24");
    EXPECT_TRUE(actor->zml->isMoveing);
    EXPECT_NEAR(actor->jumpY(), -24 * power, 0.01);
    device.step();
    EXPECT_EQ(actor->currType, 3);
    EXPECT_TRUE(actor->isHoleMovie);
    const double before = actor->x();
    device.step();
    EXPECT_FALSE(actor->isHoleMovie);
    EXPECT_EQ(actor->currSkill, "cut");
    // The record's sx of -7 moves him 7 forward, and the throw from frame 1 still adds its px of
    // 10 in the same step.
    EXPECT_NEAR(actor->x() - before, 7 + 10 * power, 0.01);
    actor->gotoAndPlayLabel("待机");
    EXPECT_EQ(actor->currType, 0) << "he can be struck again";
    EXPECT_EQ(thrown, "-24");
}

TEST_F(Frames, LeadToFollowUps)
{
    const Ref<QGameSprite> actor = sprite(R"({"totalFrame":5,"frameLabels":{"blow":{"begin":0,"end":3},
        "second":{"begin":3,"end":5}},"scriptObj":{"1":{"c_t":"second"},"2":{"c_e":true}}})");
    // blow covers frames 0 to 2. The click comes in frame 0, and c_t in frame 1 finds it noted and
    // leads on without another click.
    actor->gotoAndPlayLabel("blow");
    EXPECT_FALSE(actor->clickA()) << "too early, but it is noticed";
    device.step();
    EXPECT_EQ(actor->currPlayLabel(), "second");
    actor->gotoAndPlayLabel("blow");
    device.step();
    EXPECT_TRUE(actor->clickA());
    EXPECT_EQ(actor->currPlayLabel(), "second");
    actor->gotoAndPlayLabel("blow");
    // Two steps reach frame 2, where c_e closes what c_t opened in frame 1.
    device.step(2);
    EXPECT_FALSE(actor->clickA()) << "too late";
}

TEST_F(Frames, ThrowAtAnAim)
{
    struct Case {
        double target, rate;
        bool isMoving;
        double lands;
    };
    // lands is 0 where the aim is not met and he must come down beyond it. The target at 520 is
    // met only with isMovieTarget set.
    for (const auto& [target, rate, isMoving, lands] : {
             Case{ 900, 1, false, 900 }, { 900, 4 / 3.0, false, 900 }, { 520, 4 / 3.0, true, 520 },
             { 520, 1, false, 0 }, // Nearer than he jumps anyway: he jumps as usual.
         }) {
        QMoveLogic::gcfps->fpsScale = rate;
        const Ref<QGameSprite> actor = sprite(R"({"totalFrame":2,"frameLabels":{"待机":{"begin":0,"end":1},
            "leap":{"begin":1,"end":2}},"scriptObj":{"1":{"px":12,"py":-40,"ap":true,"p_o":{"gravity":2.4}}}})");
        actor->targetMovePoint = Point{ target, 600 };
        actor->isMovieTarget = isMoving;
        actor->gotoAndPlayLabel("leap");
        while (actor->zml->yp != 0)
            device.step();
        if (lands > 0) {
            EXPECT_NEAR(actor->x(), lands, 0.5);
        } else {
            EXPECT_GT(actor->x(), target);
        }
        // The aim changes the speed of this one throw, so px in the clip's record must still be 12
        // afterwards.
        EXPECT_EQ(actor->mcObj["scriptObj"][1]["px"], 12) << "others jump from the same record";
        actor->dispose();
    }
}

TEST_F(Frames, APowerSequenceGoesOnWhileTheClipStands)
{
    const Ref<QGameSprite> actor = sprite(R"({"totalFrame":2})");
    actor->powerFrameObject = parseJson(R"({"0":{"px":0,"py":-30},"1":{"px":30,"py":-30},"2":{"px":60,"py":-30}})");
    actor->powerFrameObject.set("curr", 0);
    // The call by hand uses record 0 and the three steps use 1, 2 and none. curr counts on to 4
    // past the last record, and the speed of record 2 stays.
    actor->enterFrameHandle();
    EXPECT_EQ(actor->zml->xp, 0);
    device.step(3);
    EXPECT_EQ(actor->powerFrameObject["curr"], 4);
    EXPECT_NEAR(actor->zml->xp, 60 * world->powerScale(), 0.01);
}
