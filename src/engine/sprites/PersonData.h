// Where a fighter's data come from when nobody gives them: the engine's own tables.

#pragma once

#include "object/map.h"

class BasicPerson;

class PersonData {
public:
    Text fightDataId() const { return m_monster; }
    void fightDataId(const Text& monster); // A row of the table of monsters.
    Text skillId() const { return m_skills; }
    void skillId(const Text& skills); // "101:2;102:1": skills and their levels.
    // A role for tries: "job:1;lv:5;e1:1001" with what he wears at each place. Either may be null.
    void setDebugInfo(const Text& role, const Text& skills);

protected:
    explicit PersonData(BasicPerson& person) : m_person(person) { }

private:
    void build(const Ref<Map>& role, const Ref<Map>& skills);

    BasicPerson& m_person;
    Text m_monster, m_skills;
};
