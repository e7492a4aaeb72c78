// A skill that a hero knows, at his level. All but the level stands in the skill table.

#pragma once

#include "object/class.h"

class RoleModel;

class SkillModel final : public Object {
public:
    void construct(int id, const Value& level); // A number, {"等级"}, or a SkillModel of that level.

    int SID = 0;
    int Lv = 0;
    Text Name;
    Text Type; // "被动", "攻击", "辅助"...
    bool isPassive = false;
    int cd = 0;
    Value costValue = nullptr; // The value that it costs, or a list of them,
    Value costNum = nullptr; // and how much of it.
    Value soundFrame = nullptr;
    Text soundName;
    Text soundHit;

    bool isNorAtk() const;
    int getRealLv(const Ref<RoleModel>& role) const; // With what the hero's equipment adds.
    Text getURL() const; // Of the icon.
    int getMaxLv() const;
    Ref<List> getEveryLvIntroduce() const; // By level from 2 on. Null for a skill without levels.
    Ref<List> getIntroduceArr(const Ref<RoleModel>& role) const; // By level from 1 to the highest for the hero.

private:
    Value row() const;
};

template <>
Class& classOf<SkillModel>();
