#include "engine/sprites/persons.h"

namespace {

struct Actions : Persons {
    // Presses and releases by the first letters of the operations: "+right -a". Gives what he does after each.
    std::string press(const Ref<BasicPerson>& person, const char* keys)
    {
        std::istringstream words(keys);
        std::string all;
        for (std::string key; words >> key;) {
            Value(person).call(("key_" + key.substr(1)).c_str(), { key[0] == '+' });
            all += (all.empty() ? "" : " ") + person->currPlayLabel().string();
        }
        return all;
    }
};

} // namespace

TEST_F(Actions, FollowTheKeysThatAreHeld)
{
    struct Case {
        const char* labels;
        const char* keys;
        const char* actions;
    };
    for (const auto& [labels, keys, actions] : {
             Case{ R"({"待机":{},"走":{},"蹲":{},"防":{},"蹲防":{}})", "+right +down +c -down -right -c",
                 "走 蹲 蹲防 防 防 待机" },
             { R"({"待机":{},"起走":{},"走":{},"走停":{}})", "+right -right", "起走 待机" },
             { R"({"待机":{},"跑":{}})", "+left -left", "跑 待机" },
             { R"({"待机":{},"转身":{},"走":{}})", "+left", "转身" },
             { R"({"待机":{},"重拳":{},"前重":{},"蹲重":{}})", "+a", "重拳" },
             { R"({"待机":{},"走":{},"重拳":{},"前重":{}})", "+right +a", "走 前重" },
             { R"({"待机":{},"蹲":{},"轻拳":{},"蹲轻":{}})", "+down +b", "蹲 蹲轻" },
             { R"({"待机":{},"前冲":{},"后闪":{}})", "+x", "后闪" },
             { R"({"待机":{},"前冲":{},"后闪":{}})", "+z -z +left", "前冲 前冲 前冲" },
             // Together, light and heavy are one blow, and with the guard a taunt.
             { R"({"待机":{},"轻拳":{"script":{"n_sh":true}},"轻加重":{}})", "+b +a", "轻拳 轻加重" },
             { R"({"待机":{},"防":{},"轻拳":{},"挑衅":{}})", "+c +b +a", "防 轻拳 挑衅" },
             // What his clip lacks changes nothing.
             { R"({"待机":{},"走":{}})", "+a +c +right", "待机 待机 待机" },
         }) {
        const Ref<BasicPerson> person = fighter(labels);
        EXPECT_EQ(press(person, keys), actions) << keys;
        EXPECT_EQ(person->currType, *actions && std::string(actions).ends_with("防") ? 1 : 0);
        person->dispose();
    }
}

TEST_F(Actions, LeadOn)
{
    const Ref<BasicPerson> person = fighter(R"({"待机":{},"起走":{},"走":{},"走停":{},"转身":{},"前轻":{},
        "前冲":{},"眩晕开始":{},"眩晕":{},"眩晕结束":{},"防":{},"pose":{"noLoop":true}})");
    person->key_right(true);
    EXPECT_EQ(watch(person, 12), "起走 走") << "it goes on while the key is held";
    person->key_right(false);
    EXPECT_EQ(watch(person, 6), "走停 待机");
    person->key_left(true);
    EXPECT_EQ(person->gameDirection(), 1);
    EXPECT_EQ(watch(person, 6), "转身 起走 走");
    EXPECT_EQ(person->gameDirection(), -1);
    person->key_b(true);
    EXPECT_EQ(watch(person, 6), "前轻 起走 走") << "he is not free until it is over";
    person->key_x(true);
    EXPECT_TRUE(person->gotoAndPlayLabel("走").isAbsent());
    EXPECT_EQ(watch(person, 6), "前冲 起走 走");
    person->key_left(false);
    person->gotoAndPlayLabel("pose");
    EXPECT_EQ(watch(person, 6), "pose") << "such a label waits for somebody else";
}

TEST_F(Actions, TappedTwiceADirectionDashes)
{
    const Ref<BasicPerson> person = fighter(R"({"待机":{},"走":{},"前冲":{},"后闪":{}})");
    const auto tap = [&](const char* key) { return press(person, key); };
    EXPECT_EQ(tap("+right -right"), "走 待机");
    device.step(3);
    EXPECT_EQ(tap("+left -left"), "走 待机");
    device.step(3);
    EXPECT_EQ(tap("+right -right"), "走 待机") << "another one came between";
    device.step(3);
    EXPECT_EQ(tap("+right -right"), "前冲 前冲");
    device.step(9);
    EXPECT_EQ(tap("+right -right"), "走 待机") << "too late";
}

TEST_F(Actions, JumpOnceMoreInTheAir)
{
    const Ref<BasicPerson> person = fighter(R"({"待机":{},"走":{},"落地":{},
        "上跳":{"f_label":"落地","e_label":"空中","script":{"py":-40,"p_o":{"gravity":2}}},"前跳":{"f_label":"落地"},
        "二段跳":{"f_label":"落地","e_label":"空中","script":{"py":-40,"p_o":{"gravity":2}}},
        "空中":{"f_label":"落地","noStopPower":true,"isNoHold":true}})");
    EXPECT_EQ(press(person, "+up -up"), "上跳 上跳");
    device.step(5);
    EXPECT_EQ(press(person, "+right"), "空中") << "nobody walks in the air";
    const double height = person->jumpY();
    EXPECT_EQ(press(person, "+up -up"), "二段跳 二段跳");
    device.step(5);
    EXPECT_LT(person->jumpY(), height);
    EXPECT_EQ(press(person, "+up -up"), "空中 空中") << "nor a third time";
    EXPECT_EQ(watch(person, 60), "空中 落地 走");
    EXPECT_EQ(person->jumpY(), 0);
    EXPECT_EQ(press(person, "-right +right +up"), "待机 走 前跳");
}

TEST_F(Actions, GoAcrossTheFloor)
{
    const Ref<BasicPerson> person = fighter(R"({"待机":{},"走":{},"重拳":{},"落地":{}})");
    const double near = person->y();
    person->key_a(true);
    person->key_y(true);
    device.step(3);
    EXPECT_EQ(person->y(), near) << "not while he strikes";
    device.step(3);
    person->key_y(true);
    EXPECT_EQ(person->currPlayLabel(), "走");
    EXPECT_EQ(person->currType, 3) << "nobody strikes him on his way";
    device.step(29);
    EXPECT_EQ(person->line(), 2);
    EXPECT_EQ(watch(person, 6), "落地 待机") << "he has arrived just now";
    EXPECT_EQ(person->parent(), world->mosterSp2);
}

TEST_F(Actions, WhoIsThrownDownGetsUpAgain)
{
    struct Case {
        const char* labels; // Besides "待机".
        const char* first;
        double height, speed;
        const char* follows;
    };
    for (const auto& [labels, first, height, speed, follows] : {
             Case{ R"("击倒":{},"浮空":{},"击倒落地":{"e_label":"起身"},"起身":{})", "击倒", 0, -20,
                 "击倒 浮空 击倒落地 起身 待机" },
             { R"("击倒":{},"浮空":{},"倒地":{},"起身":{})", "击倒", 0, -20, "击倒 浮空 倒地 起身 待机" },
             { R"("击倒":{},"浮空":{},"倒地":{},"起身":{})", "击倒", 0, 0, "击倒 浮空 倒地 起身 待机" },
             { R"("击倒":{},"倒地":{})", "击倒", 0, 0, "击倒 倒地 待机" },
             { R"("击倒":{})", "击倒", 0, -20, "击倒 待机" },
             { R"("击飞":{},"倒地":{"e_label":"起身"},"起身":{})", "击飞", 0, -20, "击飞 倒地 起身 待机" },
             { R"("被投":{"noLoop":true})", "被投", -100, 0, "被投 待机" },
         }) {
        const Ref<BasicPerson> person = fighter((R"({"待机":{},)" + std::string(labels) + "}").c_str());
        person->jumpY(height);
        person->gotoAndPlayLabel(first);
        if (speed != 0 || height != 0)
            person->zml->setMovie(0, speed, 1, 0);
        EXPECT_EQ(watch(person, 120), follows) << labels;
        EXPECT_EQ(person->jumpY(), 0);
        EXPECT_FALSE(person->isHoleMovie || person->isFly());
        person->dispose();
    }
}

TEST_F(Actions, OfAStunnedOneAreNone)
{
    const Ref<BasicPerson> person = fighter(R"({"待机":{},"走":{},"重拳":{},"轻拳":{},"前重":{},"挑衅":{},
        "眩晕开始":{},"眩晕":{},"眩晕结束":{},"击退":{}})");
    person->key_right(true);
    person->gotoAndPlayAct("重拳:300;轻拳;前重");
    device.step(3);
    person->execBuffer(parseJson(R"({"var":"眩晕","numTime":600})"));
    EXPECT_EQ(watch(person, 10), "眩晕开始 眩晕");
    EXPECT_EQ(press(person, "+b +a +x +z"), "眩晕 眩晕 眩晕 眩晕");
    person->isHoleMovie = false;
    person->gotoAndPlayLabel("击退"); // A blow gets through, and does not wake him.
    EXPECT_EQ(watch(person, 26), "击退 眩晕开始 眩晕 眩晕结束 走");
}

TEST_F(Actions, TheDeadDoNothing)
{
    const Ref<BasicPerson> person = fighter(
        R"({"待机":{},"轻拳":{},"挑衅":{},"死亡":{"noLoop":true},"击倒":{},"击倒落地":{"e_label":"起身"},"起身":{}})");
    person->die();
    EXPECT_EQ(watch(person, 6), "待机 死亡");
    EXPECT_EQ(press(person, "+c +b +a"), "死亡 死亡 死亡");
    person->xuanyun();
    EXPECT_EQ(watch(person, 60), "死亡 gone");

    const Ref<BasicPerson> knocked = fighter(R"({"待机":{},"击倒":{},"击倒落地":{"e_label":"起身"},"起身":{}})");
    knocked->gotoAndPlayLabel("击倒");
    knocked->die();
    EXPECT_EQ(watch(knocked, 60), "击倒 击倒落地 gone") << "he stays where he lies";
}
