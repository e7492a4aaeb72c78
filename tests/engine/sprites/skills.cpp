#include "engine/assets/QAssetManager.h"
#include "engine/base/QSetTimeout.h"
#include "engine/sprites/SkillCondition.h"
#include "engine/sprites/arena.h"
#include "object/serial.h"

namespace {

struct Stunned final : QGameSprite {
    void xuanyun() override { heard += "stunned "; }
    void xuanyunFin() override { heard += "awake "; }
    std::string heard;
};

struct Skills : Arena {
    Skills()
    {
        put("res/vmserver/jinengbiao.jobj", serialize(parseJson(R"({
            "技能功能": {"swift": [{"id": "s", "numTime": 1000}], "sharp": [{"id": "e", "num": 2}],
                "while": [{"id": "w"}], "curse": [{"id": "c", "target": "2", "numTime": 100}],
                "stun": [{"countType": "3", "target": "2", "var": "眩晕", "numTime": 500}],
                "rage": [{"id": "r", "con": "hp:小于30%"}]},
            "怪物技能": {"bite": {"id": 7, "action": "咬", "buffer": "while"}, "101": {"id": 101, "action": "爪"}}})")));
        const Ref<QAssetManager> loader = QAssetManager::getInstance();
        loader->addLoad("jinengbiao.jobj", "vmserver");
        loader->loadStart();
        for (int tick = 0; tick < 100 && loader->getLibObj("jinengbiao.jobj").isAbsent(); ++tick)
            device.step();
    }
    static Value skill(const char* json) { return parseJson(json); }
    void wait(double milliseconds) { device.step(static_cast<int>(std::ceil(milliseconds * 0.03))); }
};

constexpr const char* labels = R"({"totalFrame":6,"frameLabels":{"待机":{"begin":0,"end":2},"走":{"begin":2,"end":4},
    "咬":{"begin":4,"end":6}}})";

} // namespace

REFLECT(Stunned, QGameSprite);

TEST_F(Skills, BeginWhenTheirConditionsAreMet)
{
    const Ref<QGameSprite> actor = sprite(labels);
    actor->maxHP = 200;
    for (const auto& [condition, hp, isMet] : std::initializer_list<std::tuple<const char*, double, bool>>{
             { "hp:小于30%", 60, true },
             { "hp:小于30%", 61, false },
             { "hp:大于61", 61, true },
             { "hp:50", 50, true },
             { "hp:50", 49, false },
             { "mp:5;weather:rain;", 1, true },
             { "动作:待机|走;", 1, true },
             { "动作:待机;hp:2", 1, false },
             { "技能:7", 1, false },
             { "首次攻击", 1, true },
             { "敌近攻击:300", 1, false },
         }) {
        actor->gotoAndPlayLabel("走");
        actor->hp = hp;
        EXPECT_EQ(meetsCondition(condition, *actor), isMet) << condition << " with " << hp;
    }
    EXPECT_TRUE(meetsCondition("动作:走:300", *actor));
    EXPECT_FALSE(meetsCondition("动作:走:-300", *actor));
    wait(340);
    EXPECT_FALSE(meetsCondition("动作:走:300", *actor));
    EXPECT_TRUE(meetsCondition("动作:走:-300", *actor));
}

TEST_F(Skills, SeeWhoStrikesAtThem)
{
    const Ref<QGameSprite> actor = sprite(labels);
    const Ref<QGameSprite> enemy = sprite(R"({"totalFrame":4,"frameLabels":{"待机":{"begin":0,"end":2},
        "blow":{"begin":2,"end":4}},"areaObject":{"3":[{"x":0,"y":-50,"w":50,"h":20}]}})",
        560);
    world->persons->add(enemy);
    const auto isSeen = [&](const char* label, int facing) {
        if (enemy->gameDirection() != facing)
            enemy->turnDirection();
        enemy->gotoAndPlayLabel(label);
        return meetsCondition("敌近攻击:300", *actor);
    };
    EXPECT_TRUE(isSeen("blow", -1));
    EXPECT_FALSE(isSeen("blow", 1)) << "he looks away";
    EXPECT_FALSE(isSeen("待机", -1));
    enemy->x(700);
    EXPECT_FALSE(isSeen("blow", -1)) << "too far away";
}

TEST_F(Skills, PutBuffersOnWhomTheyAreFor)
{
    const Ref<QGameSprite> actor = sprite(labels);
    const Ref<Stunned> target = sprite<Stunned>(labels);
    const Value swift = skill(R"({"id":1,"cd":500,"buffer":"swift;sharp"})");
    EXPECT_TRUE(actor->addBuffer(swift));
    EXPECT_EQ(actor->bufferCatch->get(1).as<List>()->length(), 2) << "all that it names";
    EXPECT_TRUE(actor->addBuffer(swift)) << "it is active";
    actor->bufferHitFin();
    actor->bufferHitFin();
    EXPECT_EQ(writeJson(actor->bufferCatch->get(1)[0]["id"]), "\"s\"");
    EXPECT_EQ(actor->bufferCatch->get(1).as<List>()->length(), 1) << "it was good for two hits";
    wait(1040);
    actor->checkBufferTimeout();
    EXPECT_EQ(actor->bufferCatch->size(), 0);

    EXPECT_TRUE(actor->addBuffer(swift));
    actor->removeBuffer("1");
    wait(400);
    EXPECT_FALSE(actor->addBuffer(swift)) << "he has to wait";
    wait(140);
    EXPECT_TRUE(actor->addBuffer(swift));

    actor->execBufferByObj(swift);
    EXPECT_EQ(actor->bufferCatch->get(1).as<List>()->length(), 2) << "each of them once";
    const Value swifter = skill(R"({"id":3,"buffer":"swift"})");
    EXPECT_TRUE(actor->addBuffer(swifter));
    const double begun = actor->bufferCatch->get(3)[0]["execTime"].number();
    wait(1040);
    EXPECT_TRUE(actor->addBuffer(swifter));
    EXPECT_GT(actor->bufferCatch->get(3)[0]["execTime"].number(), begun) << "what has run out begins anew";

    actor->execBufferById("curse;stun", "2");
    EXPECT_FALSE(actor->bufferCatch->has("2")) << "it is for nobody";
    actor->execBufferById("curse;stun", "2", target);
    EXPECT_TRUE(target->bufferCatch->has("2_attack"));
    target->execBuffer(skill(R"({"var":"眩晕","numTime":100})"));
    wait(440);
    EXPECT_EQ(target->heard, "stunned ") << "the longer one counts";
    wait(100);
    EXPECT_EQ(target->heard, "stunned awake ");
}

TEST_F(Skills, ComeWithTheirLabelsAndHitPoints)
{
    const Ref<QGameSprite> actor = sprite(labels);
    actor->fightData(parseJson(R"({"data":{"skill":"bite|101|unknown","hp":"500","group":"7"}})"));
    EXPECT_EQ(actor->hp, 500);
    EXPECT_EQ(actor->maxHP, 500);
    EXPECT_EQ(actor->group, "7");
    EXPECT_TRUE(actor->skillActionObj->has("爪"));
    actor->gotoAndPlayLabel("咬");
    EXPECT_TRUE(actor->bufferCatch->has("7"));
    actor->clearBufferAction();
    EXPECT_FALSE(actor->bufferCatch->has("7")) << "it lasted as long as that";

    // One rages while he is weak. The other one waits for its key, whatever his hit points are.
    actor->fightData(parseJson(R"({"hp":100,"skill":{"rage":{"id":8,"type":"2","con":"hp:小于30%","buffer":"rage"},
        "blow":{"id":9,"level":1,"action":"a","act":"重拳:300;轻拳","con":"hp:小于30%","buffer":"swift"}}})"));
    EXPECT_EQ(actor->firstActLabel, "重拳");
    EXPECT_FALSE(actor->addSkill(actor->skillActionObj->get("a")[0], nullptr, false));
    actor->modifyHP(-80);
    EXPECT_TRUE(actor->bufferCatch->has("8"));
    EXPECT_FALSE(actor->bufferCatch->has("9"));
    actor->modifyHP(50);
    EXPECT_FALSE(actor->bufferCatch->has("8"));
}
