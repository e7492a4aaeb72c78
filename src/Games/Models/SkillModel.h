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
    Value costValue = nullptr; // The name of the value that it costs, or a list of them.
    Value costNum = nullptr; // How much of it, or a list as long.
    Value soundFrame = nullptr;
    Text soundName;
    Text soundHit;

    // The game's order: by "技能排序", else by their ids as texts. That table says nothing of the skills that it
    // leaves out, so that the order may go round in circles: sort stably.
    static bool isBefore(int skill, int other);

    bool isNorAtk() const;
    Value firstCost() const; // The amount of the first value that it costs; null when it is free.
    int getRealLv(const Ref<RoleModel>& role) const; // The level with what the hero's equipment adds.
    Text getURL() const; // The icon's symbol.
    int getMaxLv() const;
    Ref<List> getEveryLvIntroduce() const; // The texts by level, from 2 on. Null for a skill without levels.
    Ref<List> getIntroduceArr(const Ref<RoleModel>& role) const; // The texts by level, up to the hero's highest.

private:
    Value row() const;
};

template <>
Class& classOf<SkillModel>();
