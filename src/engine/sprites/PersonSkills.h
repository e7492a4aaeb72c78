// The skills that a fighter begins by keys. His skill table has them by the names that KeyHistory gives.
//
// Beside what SpriteSkills.h tells, a record may say: `floatType` (1: only in the air, 2: there, too), `act` (what he
// does: see PersonActs.h), `time` and `act2` (it is charged first: see PowerLogic.h), `endBuffer` and `act3` (what
// follows when the key is let go), `cancelAction` (the key that breaks a charge off), and for counterattacks
// `gotoSkill` with `gotoSkillCon` "挨打:300;抬起挨打:500": he was struck within so many milliseconds since it began, or
// before the key is let go.

#pragma once

#include "engine/sprites/KeyHistory.h"
#include "engine/sprites/PowerLogic.h"

#include <map>

class PersonSkills {
public:
    static constexpr const char* EVENT_POWER_END_LISTENER = "powerEndListener";
    static constexpr const char* EVENT_POWER_PROGRESS = "EVENT_POWER_PROGRESS"; // With its share, from 0 to 1.

    // A key or a swipe: see KeyHistory.h. True if a skill has used it: it does nothing else then.
    bool addKeyList(const Text& key, bool isKeyDown = true);
    bool gotoSkill(const Text& id); // Goes on with that one of his skills: "101", or "101:2" if it has that level.
    void endSkill(); // As if its key were let go.
    void endLateSkill(); // A label has begun. The key may have been let go before the skill could end.

protected:
    explicit PersonSkills(BasicPerson& person) : m_person(person) { }
    void startSkill(const Value& skill);
    bool checkUnderAttack(const Value& blow); // { gs: the attacker }. True if he strikes back.
    void forgetKeySkill();
    void forgetKeys();

private:
    bool release(const Text& key);
    bool beginsWithOneOf(const KeyHistory::Names&);
    bool begins(Text name);
    bool begins(const Value& skill);
    bool breaksOff(const Text& name);
    bool ends(const Text& name);
    bool canEnd() const;
    bool counters(const char* rule, double since);
    Value running() const;

    BasicPerson& m_person;
    KeyHistory m_keys;
    std::map<std::string, int> m_timers; // Of keys that are held, by their names.
    Ref<PowerLogic> m_charge; // Null until he charges something.
    Text m_startedBy; // What has begun the skill that runs,
    Text m_endedBy; // and what was let go too early to end it.
    double m_struckTime = 0; // When he was struck last, and how.
    Value m_blow;
};
