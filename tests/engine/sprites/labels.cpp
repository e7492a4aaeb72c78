/*
 * Checks which label follows which when a clip runs out, its figure lands, dies or has an enemy in
 * a corner. Each test builds an actor from a table of labels, starts one and lets watch() step the
 * device. watch() gives the names seen in order, without repeats, and ends with "gone" when the
 * figure has been removed. Because watching moves time on, successive calls continue where the
 * last one stopped.
 */
#include "engine/sprites/arena.h"

using Labels = Arena;

TEST_F(Labels, FollowEachOther)
{
    // this-> is needed because the variable being declared has the method's name and already hides
    // it here. The same holds for the other tests below.
    const Ref<QGameSprite> actor = this->actor(R"({"待机":{},"three":{"loop":2,"e_label":"待机"},
        "ever":{"loop":0,"e_label":"待机"},"later":{"e_label":"待机","etmt":300},"lost":{"e_label":"nowhere"},
        "last":{"f_r":true},"pose":{"noLoop":true}})");
    EXPECT_FALSE(actor->gotoAndPlayLabel("three").isAbsent());
    EXPECT_TRUE(actor->gotoAndPlayLabel("unknown").isAbsent());
    EXPECT_EQ(actor->currPlayLabel(), "three") << "it would play all that there is";
    EXPECT_EQ(watch(actor, 5), "three");
    // loop counts the repeats, so loop 2 makes three passes. They fill the five steps above, and
    // the sixth brings the next label.
    EXPECT_EQ(watch(actor, 1), "待机") << "two passes more";
    actor->gotoAndPlayLabel("ever");
    EXPECT_EQ(watch(actor, 50), "ever");
    actor->gotoAndPlayLabel("later");
    // etmt lets the label repeat for 300 ms before e_label is followed. A wait begun anew by each
    // pass would never run out.
    EXPECT_EQ(watch(actor, 9), "later");
    EXPECT_EQ(watch(actor, 4), "later 待机") << "each pass would begin the wait anew";
    actor->gotoAndPlayLabel("lost");
    // A following label that the clip does not have is passed over, and the present one goes on.
    EXPECT_EQ(watch(actor, 10), "lost");
    actor->gotoAndPlayLabel("last");
    EXPECT_EQ(watch(actor, 3), "last gone");
    EXPECT_EQ(world->worldSprites->length(), 0);
}

TEST_F(Labels, WhoIsInTheAirComesDown)
{
    struct Case {
        const char* labels;
        const char* first;
        double height, speed;
        const char* follows;
    };
    for (const auto& [labels, first, height, speed, follows] :
        {
            // f_label is taken on reaching the floor and e_label when the label runs out. The
            // second and third clips name neither for 击飞 and 击倒, which still find 浮空 in the air
            // and 击倒落地 on the floor. An f_label that does not exist leaves e_label to decide.
            Case{ R"({"待机":{},"上跳":{"f_label":"落地","e_label":"空中"},"空中":{"f_label":"落地"},
                "落地":{"e_label":"待机"}})",
                "上跳", 0, -10, "上跳 空中 落地 待机" },
            { R"({"待机":{},"击飞":{},"击倒落地":{"e_label":"待机"}})", "击飞", 0, -10, "击飞 击倒落地 待机" },
            { R"({"待机":{},"击倒":{},"浮空":{},"击倒落地":{"e_label":"待机"}})", "击倒", 0, -10,
                "击倒 浮空 击倒落地 待机" },
            // He was knocked down on the spot, or let go high up: nothing throws him.
            { R"({"待机":{},"击倒":{},"击倒落地":{"e_label":"待机"}})", "击倒", 0, 0, "击倒 击倒落地 待机" },
            { R"({"待机":{},"空中":{"f_label":"落地"},"落地":{"e_label":"待机"}})", "空中", -200, 0, "空中 落地 待机" },
            { R"({"待机":{},"击倒":{"f_label":"nowhere","e_label":"待机"}})", "击倒", 0, 0, "击倒 待机" },
        }) {
        const Ref<QGameSprite> actor = this->actor(labels);
        // A height of -200 with no speed puts him in the air without a throw, and he must still
        // come down.
        actor->jumpY(height);
        actor->gotoAndPlayLabel(first);
        if (speed != 0)
            actor->zml->setMovie(0, speed, 1, 0);
        EXPECT_EQ(watch(actor, 100), follows);
        EXPECT_EQ(actor->jumpY(), 0);
        EXPECT_FALSE(actor->isFly());
        actor->dispose();
    }
}

TEST_F(Labels, TheDeadFallAndFade)
{
    struct Case {
        const char* labels;
        const char* first;
        double height;
        const char* follows;
    };
    // Dying lets the present label finish its pass, even 眩晕 with its endless loop. The figure in
    // the air first falls to the floor. A clip without 死亡 goes straight to its removal.
    for (const auto& [labels, first, height, follows] : {
             Case{ R"({"待机":{},"死亡":{"noLoop":true}})", "待机", 0, "待机 死亡 gone" },
             { R"({"待机":{},"眩晕":{"loop":0},"死亡":{}})", "眩晕", 0, "眩晕 死亡 gone" },
             { R"({"待机":{},"pose":{"noLoop":true},"死亡":{}})", "pose", 0, "死亡 gone" },
             { R"({"待机":{}})", "待机", 0, "待机 gone" },
             { R"({"待机":{},"空中":{},"死亡":{}})", "空中", -200, "空中 死亡 gone" },
             { R"({"待机":{},"one":{"e_label":"two"},"two":{"e_label":"one"},"死亡":{}})", "one", 0, "" },
             { R"({"待机":{},"死亡":{},"死亡结束":{}})", "待机", 0, "待机 死亡 死亡结束 gone" },
         }) {
        const Ref<QGameSprite> actor = this->actor(labels);
        actor->jumpY(height);
        actor->gotoAndPlayLabel(first);
        // Four steps bring a noLoop pose to its end, which is why 死亡 is then seen at once.
        device.step(4);
        actor->die();
        const std::string all = watch(actor, 300);
        // For the two labels that lead to each other the text is empty, as the order seen is not
        // fixed. What matters there is that the circle ends.
        EXPECT_TRUE(*follows ? all == follows : all.ends_with("gone")) << all;
    }
    const Ref<QGameSprite> actor = this->actor(R"({"待机":{},"死亡":{}})");
    actor->isNoHiddenDie = true;
    actor->gotoAndPlayLabel("待机");
    actor->die();
    EXPECT_EQ(watch(actor, 300), "待机 死亡");
    EXPECT_FALSE(actor->isPlay());
}

TEST_F(Labels, WhoHasDrivenAnEnemyIntoACornerStepsBack)
{
    const Ref<QGameSprite> actor
        = this->actor(R"({"待机":{},"blow":{"be_label":"back"},"back":{"e_label":"待机"}})", 300);
    const Ref<QGameSprite> enemy = this->actor(R"({"待机":{}})", 1000);
    enemy->group = "others";
    world->persons->add(enemy);
    actor->gotoAndPlayLabel("blow");
    EXPECT_EQ(watch(actor, 6), "blow");
    // At 1900 the enemy has the border behind him, so be_label is followed. The actor still stands
    // at 300, so the distance between them does not prevent it.
    enemy->x(1900);
    EXPECT_EQ(watch(actor, 6), "blow back 待机");
    actor->gotoAndPlayLabel("blow");
    actor->turnLeft();
    EXPECT_EQ(watch(actor, 6), "blow") << "nobody stands there";
}
