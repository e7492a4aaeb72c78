/*
 * Feeds presses and releases through QContral to a BasicPerson and checks which skill begins and
 * which label he plays. The fixture turns a JSON table of skills into fight data, and play() turns
 * a short text into key calls and device steps. From there the tests follow a skill through its
 * sequence of labels, its cooldown, charging, counter-attacks and presses that wait for a frame.
 * Time passes only through device.step, so the numbers in the key texts decide which time limits
 * are met.
 */
#include "engine/base/QSetTimeout.h"
#include "engine/sprites/QContral.h"
#include "engine/sprites/persons.h"

namespace {

struct KeySkills : Persons {
    // His skills: {"101":{"action":"前;a","act":"重拳",...}}. All can begin at any time unless they say otherwise.
    Ref<BasicPerson> fighter(const char* skills)
    {
        const Ref<BasicPerson> made = Persons::fighter(R"({"待机":{},"走":{},"轻拳":{},"重拳":{},"前重":{},"空拳":{},
            "防御":{},"防御中":{"loop":0},"蓄力":{"loop":0},"起手":{},"收手":{},"击退":{},"弹刀":{}})");
        const Value records = parseJson(skills);
        for (const auto& [id, skill] : *records.as<Map>()) {
            skill.set("id", id);
            skill.set("level", 1);
            // A skill that brings its own con keeps it, which the case of the poor skill needs.
            if (skill["con"].isAbsent())
                skill.set("con", "hp:100");
        }
        made->fightData(record({ { "skill", records } }));
        return made;
    }
    // "+right 3 +a": keys and frames.
    void play(const Ref<BasicPerson>& person, const char* keys)
    {
        std::istringstream words(keys);
        // A word that begins with a digit is a number of steps. In other words the first character
        // is the sign, where + presses and anything else releases, and the rest is the key's name.
        for (std::string key; words >> key;)
            if (std::isdigit(key[0]))
                device.step(std::stoi(key));
            else
                QContral::contral(key.substr(1), person, key[0] == '+');
    }
    // The id is empty while no skill runs, so the tests compare it with Text().
    static Text running(const Ref<BasicPerson>& person) { return person->currSkillObj["id"].text(); }
};

} // namespace

TEST_F(KeySkills, BeginWithTheirKeys)
{
    struct Case {
        const char* keys;
        const char* skill;
        const char* does;
    };
    // The skill air also asks for a, but has a floatType, and on the floor plain must win. After
    // +b nothing begins, because poor wants less than 10% of his life. Guarding goes from 防御 to
    // 防御中 within three steps and lasts until c is released.
    for (const auto& [keys, skill, does] : {
             Case{ "+a", "plain", "轻拳" },
             { "+right +a", "forward", "重拳" },
             { "+left +a", "forward", "重拳" }, // He has turned round.
             { "+right -right +a", "plain", "轻拳" },
             { "+b 7", "", "待机" },
             { "+上滑", "swipe", "起手" },
             { "+c", "guard", "防御" }, // It goes on, though such a label lets him go.
             { "+c 3", "guard", "防御中" },
             { "+c 3 -c", "", "待机" },
             { "+a 1 -a 1 +a -a", "twice", "收手" },
         }) {
        const Ref<BasicPerson> person = fighter(R"({"plain":{"action":"a","act":"轻拳"},
            "forward":{"action":"前;a","act":"重拳"},"guard":{"action":"c","act":"防御"},
            "swipe":{"action":"竖滑","act":"起手"},"twice":{"action":"a双击","act":"收手"},
            "air":{"action":"a","act":"空拳","floatType":"1"},"poor":{"action":"b","act":"起手","con":"hp:小于10%"}})");
        // The condition is set once more on the entry that fightData has filed under the double
        // click. The keys of that case press a twice before the release that completes it, so
        // twice has to take over from plain.
        person->skillActionObj->get("a双击")[0].set("con", "hp:100");
        play(person, keys);
        EXPECT_EQ(running(person), *skill ? Text(skill) : Text()) << keys;
        EXPECT_EQ(person->currPlayLabel(), does) << keys;
        person->dispose();
    }
}

TEST_F(KeySkills, AreSequencesOfLabels)
{
    // Semicolons separate the labels of act, and colons add a time limit and a speed to one of
    // them. Here 重拳 is cut off after 60 ms at half speed, and the name without a label is passed
    // over.
    const Ref<BasicPerson> person = fighter(R"({"1":{"action":"a","cd":3000,
        "act":"重拳:60:速率0.5;unknown;轻拳;前重"}})");
    play(person, "+a");
    EXPECT_EQ(person->timeScale(), 0.5);
    EXPECT_EQ(watch(person, 3), "重拳 轻拳") << "it would last for four frames";
    EXPECT_EQ(running(person), "1");
    EXPECT_EQ(watch(person, 12), "轻拳 前重 待机");
    // The rate of 0.5 belongs to the first part of the sequence and must not outlast it.
    EXPECT_EQ(person->timeScale(), 1);
    EXPECT_EQ(running(person), Text());
    // Only 15 steps have passed since the skill began, too few for its cd of 3000. The 90 steps
    // further down make up for the rest.
    play(person, "-a +a");
    EXPECT_EQ(running(person), Text()) << "it takes its time until the next";
    device.step(90);
    play(person, "-a +a 1");
    EXPECT_EQ(running(person), "1");
    person->gotoAndPlayAct("轻拳;前重");
    person->isHoleMovie = false;
    // Going straight to a label drops what is left of the sequence. Otherwise 前重 would follow 击退
    // in place of 待机.
    person->gotoAndPlayLabel("击退");
    EXPECT_EQ(watch(person, 9), "击退 待机") << "a blow ends them all";
}

TEST_F(KeySkills, AreChargedWhileTheirKeyIsHeld)
{
    struct Case {
        const char* keys;
        const char* more;
        const char* does;
    };
    // After the 7 steps of beginning, 10 more fall short of the time of 500 and lead to act3,
    // while 20 reach it and lead to act2. A cancelling key gives act3 even when the charge is
    // full. With gotoSkill the full charge goes on to the other skill while the key is still down.
    for (const auto& [keys, more, does] : {
             Case{ "+a 7 10 -a", "", "收手" }, // It was not full.
             { "+a 7 20 -a", "", "重拳" },
             { "+a 7 -a 2", "", "收手" }, // He was still beginning when the key was let go.
             { "+a 7 20 +c", R"(,"cancelAction":"c")", "收手" },
             { "+a 7 22", R"(,"chargeTime":200)", "重拳" }, // It ends by itself.
             { "+a 7 16", R"(,"gotoSkill":"next")", "前重" },
         }) {
        // The text in more is put in before the closing brace of the charge record, so it has to
        // begin with a comma.
        const Ref<BasicPerson> person
            = fighter((R"({"charge":{"action":"a蓄","act":"起手;蓄力","time":500,"act2":"重拳",
            "act3":"收手")"
                + std::string(more) + R"(},"next":{"action":"none","act":"前重"}})")
                          .c_str());
        person->skillActionObj->get("a蓄")[0].set("con", "hp:100");
        int ends = 0;
        double progress = 0;
        person->addEventListener(BasicPerson::EVENT_POWER_END_LISTENER, [&] { ++ends; });
        person->addEventListener(BasicPerson::EVENT_POWER_PROGRESS,
            [&](const Ref<Event>&, const Value& share) { progress = share.number(); });
        play(person, keys);
        EXPECT_EQ(person->currPlayLabel(), does) << keys << more;
        // However the charge ends, by release, cancel, time or follow-up, its end is reported
        // exactly once.
        EXPECT_EQ(ends, 1);
        EXPECT_GT(progress, 0);
        person->dispose();
    }
}

TEST_F(KeySkills, StrikeBack)
{
    const Ref<BasicPerson> attacker = Persons::fighter(R"({"待机":{},"弹刀":{}})", 560, "foes");
    const auto strike = [&](const Ref<BasicPerson>& person) {
        // No blow is played here. The event alone tells the person that he is hit, and gs names
        // who did it, so that 弹刀 can be played on the attacker.
        person->dispatchEventWith(QGameSprite::EVENT_UNDER_ATTACK, false, record({ { "gs", attacker } }));
    };
    // gotoSkillCon gives two chances. A hit within 200 of the guard's beginning answers at once,
    // and a later one can still be answered by letting go of the key in time.
    const char* const skills = R"({"guard":{"action":"c","act":"防御","gotoSkill":"back:1",
        "gotoSkillCon":"挨打:200;抬起挨打:400"},"back":{"action":"none","act":"前重"}})";
    const Ref<BasicPerson> quick = fighter(skills), slow = fighter(skills), late = fighter(skills);
    play(quick, "+c 3");
    strike(quick);
    EXPECT_EQ(quick->currPlayLabel(), "前重");
    EXPECT_EQ(attacker->currPlayLabel(), "弹刀");
    play(slow, "+c 9");
    strike(slow);
    EXPECT_EQ(slow->currPlayLabel(), "防御中") << "too late to do it at once";
    play(slow, "3 -c");
    EXPECT_EQ(slow->currPlayLabel(), "前重");
    play(late, "+c 9");
    strike(late);
    // The key comes up 15 steps after the hit, where slow needed 3, so the chance of 400 is gone
    // and he just lowers his guard.
    play(late, "15 -c");
    EXPECT_EQ(late->currPlayLabel(), "待机");
}

TEST_F(KeySkills, WaitForTheirFrame)
{
    const Ref<BasicPerson> person = Persons::fighter(R"({"待机":{},"轻拳":{"delayClickCheck":true},"重拳":{}})");
    // The record goes into the frame that one step from the start of 轻拳 reaches. Until then
    // delayClickCheck holds the presses back.
    person->mcObj["frameLayer"][3].set("scriptObj", parseJson(R"({"c_t":"检测"})"));
    person->fightData(parseJson(R"({"skill":{"1":{"id":"1","level":1,"action":"b","act":"重拳","con":"hp:100"}}})"));
    person->gotoAndPlayLabel("轻拳");
    play(person, "+b -b +b");
    EXPECT_EQ(person->currPlayLabel(), "轻拳");
    // Two presses and one release were made, and the count is 2, so releases do not add to it.
    EXPECT_EQ(person->delaySo["delayClickNum"], 2);
    device.step();
    EXPECT_EQ(person->currPlayLabel(), "重拳");
}
