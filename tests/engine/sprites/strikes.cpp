#include "engine/sprites/GameHitCheck.h"
#include "engine/sprites/arena.h"

namespace {

// He notes what strikes him.
struct Struck final : QGameSprite {
    void hitLogic(const Value& strike, const Ref<QGameSprite>& attacker, const Point& point, const Value& body, bool,
        int before, bool isOnlyHeld) override
    {
        hits += (hits.empty() ? "" : " ") + Value(before).toText().string();
        at = point;
        where = body;
        QGameSprite::hitLogic(strike, attacker, point, body, false, before, isOnlyHeld);
    }
    std::string hits;
    Point at;
    Value where;
};

constexpr const char* body = R"("type":1,"x":-20,"y":-100,"w":40,"h":100)";

struct Strikes : Arena {
    Ref<Struck> target(double x = 560)
    {
        const Ref<Struck> made
            = sprite<Struck>((R"({"totalFrame":1,"areaObject":{"0":[{)" + std::string(body) + "}]}}").c_str(), x);
        made->group = "foes";
        return made;
    }
    // His blow lasts six frames, reaches 60 ahead and goes on with what `more` says.
    Ref<QGameSprite> attacker(const std::string& more = "")
    {
        return sprite((R"({"totalFrame":8,"frameLabels":{"待机":{"begin":0,"end":1},"blow":{"begin":1,"end":7},
            "other":{"begin":7,"end":8}},"areaObject":{"1":[{"x":10,"y":-80,"w":50,"h":20,"fNum":5)"
            + more + "}]}}")
                          .c_str());
    }
};

} // namespace

REFLECT(Struck, QGameSprite);

TEST_F(Strikes, HitAsOftenAsTheySay)
{
    for (const auto& [how, hits] : std::initializer_list<std::pair<const char*, const char*>>{
             { "", "0 1 2 3 4 5" },
             { R"(,"onHit":{"hi":100})", "0 1" },
             { R"(,"onHit":{"mhn":2})", "0 1" },
             { R"(,"onHit":{"type":2})", "" },
             { R"(,"onHit":{"gotoLabel":"other"})", "0" },
         }) {
        const Ref<Struck> target = this->target();
        const Ref<QGameSprite> attacker = this->attacker(how);
        attacker->gotoAndPlayLabel("blow");
        device.step(5);
        EXPECT_EQ(target->hits, hits);
        EXPECT_EQ(target->at, hits[0] ? Point(550, 530) : Point());
        attacker->gotoAndPlayLabel("待机");
        EXPECT_TRUE(attacker->passHItV.empty()) << "the next blow is a new one";
        target->dispose();
        attacker->dispose();
    }
}

TEST_F(Strikes, ReachWhomTheyCan)
{
    const Ref<Struck> near = target(550), far = target(565), behind = target(450), friendly = target(),
                      distant = target();
    friendly->group = nullptr;
    distant->line(2);
    world->flushDepth();
    const Ref<Struck> untouchable = target();
    untouchable->currType = 3;
    const Ref<QGameSprite> attacker = this->attacker();
    std::string order;
    const Value strike = attacker->mcObj["frameLayer"][1]["area"][0];
    for (const HitRecord& record : static_cast<GameHitCheck*>(world->hitCheck.get())->check(strike, attacker))
        order += record.qgs == near ? "near " : record.qgs == far ? "far " : record.qgs == behind ? "behind " : "?";
    EXPECT_EQ(order, "near behind far ");
    EXPECT_EQ(near->hits + far->hits, "00");
    EXPECT_EQ(behind->hits + friendly->hits + distant->hits + untouchable->hits, "");
    attacker->turnLeft();
    EXPECT_TRUE(GameHitCheck::checkTarget(strike, attacker, behind));
    EXPECT_FALSE(GameHitCheck::checkTarget(strike, attacker, near));
    attacker->removeFromParent();
    EXPECT_FALSE(GameHitCheck::checkTarget(strike, attacker, behind));
}

TEST_F(Strikes, AMoveOfTheAttackerStrikesToo)
{
    const Ref<Struck> target = this->target(590);
    const Ref<QGameSprite> attacker = this->attacker();
    attacker->gotoAndPlayLabel("blow");
    attacker->WorldSprite::stop();
    EXPECT_EQ(target->hits, "");
    attacker->moveToX(520);
    attacker->moveToX(525);
    EXPECT_EQ(target->hits, "") << "many moves get one sweep";
    device.step(2);
    EXPECT_EQ(target->hits, "0");
    attacker->moveToX(530);
    device.step(2);
    EXPECT_EQ(target->hits, "0") << "the frame has hit";
}

TEST_F(Strikes, BodiesStayUntilOthersCome)
{
    const Ref<Struck> actor = sprite<Struck>(R"({"totalFrame":8,"frameLabels":{"待机":{"begin":0,"end":2},
        "blow":{"begin":2,"end":4},"guard":{"begin":4,"end":6},"死亡":{"begin":6,"end":8}},"areaObject":{
        "0":[{"id":"rest","type":1,"x":-20,"y":-100,"w":40,"h":100},{"id":"room","type":1,"areaType":3,"x":-31,"y":-90,"w":62,"h":90}],
        "3":[{"id":"sword","x":0,"y":-50,"w":80,"h":10}],
        "4":[{"id":"shield","oi":"格挡;冲撞_3","type":1,"x":-20,"y":-100,"w":30,"h":100}]}})");
    const auto areas = [&] {
        std::string all;
        if (actor->u_area)
            for (const Value& area : actor->u_area->items)
                all += area["id"].toText().string() + " ";
        return all;
    };
    actor->gotoAndPlayLabel("待机");
    EXPECT_EQ(areas(), "room rest ");
    EXPECT_EQ(actor->srcHalfX, 31);
    EXPECT_EQ(actor->getAreaHeight(), 90);
    actor->gotoAndPlayLabel("blow");
    EXPECT_EQ(areas(), "room rest ") << "what he does has no body of its own";
    device.step();
    EXPECT_EQ(areas(), "room rest sword ");
    actor->gotoAndPlayLabel("guard");
    EXPECT_EQ(areas(), "room shield ") << "his guard has no hole";
    const Value shield = actor->u_area->items[1];
    EXPECT_TRUE(SpriteAreas::checkOI("格挡", shield, 0));
    EXPECT_FALSE(SpriteAreas::checkOI("冲撞", shield, 2));
    EXPECT_TRUE(SpriteAreas::checkOI("冲撞", shield, 3));
    actor->gotoAndPlayLabel("blow");
    EXPECT_EQ(areas(), "room rest ");
    actor->gotoAndPlayLabel("死亡");
    EXPECT_EQ(areas(), "");
    EXPECT_FALSE(actor->checkHitOnly(0, 0, 2000, 2000));
}

TEST_F(Strikes, AKnifeHitsWithItsPointWhicheverWayItFlies)
{
    for (const int way : { 1, -1 }) {
        const Ref<Struck> target = this->target(700);
        const Ref<QGameSprite> knife = sprite(R"({"totalFrame":1,"pivotX":5})", 700 - way * 100);
        knife->addChild(make<Quad>(40, 6));
        if (way < 0)
            knife->turnLeft();
        knife->jumpY(-50);
        knife->setHitObject(parseJson(R"({"onHit":{"hi":5000}})"));
        std::string from;
        while (target->hits.empty() && std::abs(knife->x() - 700) <= 100) {
            knife->moveToX(knife->x() + 10 * way);
            device.step(2);
            from = Value((700 - knife->x()) * way).toText().string();
        }
        EXPECT_EQ(from, "50") << "its point is 35 before its middle, and the body begins 20 before its own";
        target->dispose();
        knife->dispose();
    }
}

TEST_F(Strikes, ThrowBackWhatHasHit)
{
    target();
    const Ref<QGameSprite> ball
        = sprite(R"({"totalFrame":2,"frameLabels":{"待机":{"begin":0,"end":1},"other":{"begin":1,"end":2}}})", 560);
    ball->jumpY(-50);
    ball->checkPoint = parseJson(R"({"onHit":{"gotoLabel":"other","hmx":-24}})");
    ball->execAreas();
    EXPECT_EQ(ball->currPlayLabel(), "other");
    EXPECT_EQ(ball->zml->xp, -10);
}

TEST_F(Strikes, AreParriedByOthers)
{
    struct Case {
        const char* label;
        const char* hits;
        double xp;
        const char* group;
    };
    for (const auto& [label, hits, xp, group] : {
             Case{ "断裂", "", 0, "us" }, // It falls.
             { "飞回", "", -10, "foes" }, // It flies back, and strikes those who threw it.
             { "other", "0", 10, "us" },
         }) {
        const Ref<Struck> swordsman = sprite<Struck>(
            (R"({"totalFrame":1,"areaObject":{"0":[{"x":-40,"y":-100,"w":20,"h":100},{)" + std::string(body) + "}]}}")
                .c_str(),
            560);
        swordsman->group = "foes";
        const Ref<QGameSprite> knife = sprite((R"({"totalFrame":4,"frameLabels":{"待机":{"begin":0,"end":1},
            "断裂":{"begin":1,"end":2},"飞回":{"begin":2,"end":3},"other":{"begin":3,"end":4}}})"));
        knife->group = "us";
        knife->jumpY(-50);
        knife->zml->setMovie(10, 0, 0, 0);
        const Value strike = record({ { "x", 0 }, { "y", 0 }, { "w", 60 }, { "h", 10 }, { "ohac", true },
            { "onHit", record({ { "ohag", label } }) } });
        static_cast<GameHitCheck*>(world->hitCheck.get())->check(strike, knife);
        EXPECT_EQ(knife->currPlayLabel(), label);
        EXPECT_EQ(swordsman->hits, hits) << label;
        EXPECT_EQ(knife->zml->xp, xp);
        EXPECT_EQ(knife->group, group);
        EXPECT_TRUE(swordsman->hel);
        swordsman->dispose();
        knife->dispose();
    }
}

TEST_F(Strikes, ShakeWhatStandsInTheScene)
{
    const Ref<QMovieClip> barrel
        = make<QMovieClip>(parseJson(R"({"mcObjs":{"root":{"totalFrame":1,"frameTime":33}}})"));
    const Value place = parseJson(R"({"x":520,"y":0,"x2":600,"y2":700})"), shut = parseJson(R"({"disable":true})");
    place.set("zm", barrel);
    world->areaBorders->add(record({ { "挨打桶", list({ place, shut }) } }));
    const Ref<QGameSprite> attacker = this->attacker(R"(,"onHit":{"mhn":1})");
    attacker->gotoAndPlayLabel("blow");
    std::string places;
    for (int frame = 0; frame < 6; ++frame) {
        device.step();
        places += barrel->x() > 0 ? ">" : barrel->x() < 0 ? "<" : "-";
    }
    EXPECT_EQ(places, ">->---") << "it hits once";
    barrel->dispose();
}

TEST_F(Strikes, HitTheBodyThatIsNearest)
{
    const Ref<Struck> target = sprite<Struck>(R"({"totalFrame":1,"areaObject":{"0":[
        {"id":"left","type":1,"x":-30,"y":-100,"w":30,"h":100},{"id":"right","type":1,"x":0,"y":-100,"w":30,"h":100}]}})");
    const Ref<QGameSprite> attacker = this->attacker();
    const auto struck = [&](double x) {
        attacker->x(x);
        return target->checkHit(480, 520, 520, 540, nullptr, attacker, false, 0)["id"].toText();
    };
    EXPECT_EQ(struck(400), "left");
    EXPECT_EQ(struck(600), "right");
    EXPECT_EQ(target->checkHit(530, 600, 0, 0, nullptr, attacker, true, 0)["id"], "right") << "a point on the edge";
    EXPECT_TRUE(target->checkHit(530, 500, 540, 600, nullptr, attacker, true, 0).isAbsent()) << "they only touch";
    target->turnDirection();
    EXPECT_EQ(struck(400), "right");
}
