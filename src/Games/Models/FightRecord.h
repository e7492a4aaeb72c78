// Computes what a hero is worth in a fight: his own values with equipment, sets, gems, level, traits and buffs. The
// hero himself stays as he is.

#pragma once

#include "Games/Models/EquipmentModel.h"

#include <map>

class FightRecord {
public:
    FightRecord(const Ref<RoleModel>& role, const std::map<int, Ref<EquipmentModel>>& worn, bool needBuffValue);

    // The rule by which values come together; see RoleModel::onChangeValues.
    static void changeValue(const Value& values, Text name, Value value, bool force = false);

    const Ref<Map> values = record(); // See RoleModel::getFightRoleInfo.

private:
    void addEquipment(const std::map<int, Ref<EquipmentModel>>& worn);
    void addGems();
    void addAll(const Value& more); // Adds these to the values, by the rule.
    void takeOutBuffs();
    void listSkills();
    void listTraits();
    void addLevels();
    void addBuffs();
    void addFormationBuff();
    void addPassiveSkills();
    void addBuff(const Value& id, const Value& changes = {});
    void applyPercentages();
    void takeState();

    const Ref<RoleModel> m_role;
    const Ref<RoleModel> m_sum; // Collects the values, as equipment hands them to a hero.
    Value m_values; // The values of m_sum, and later "属性" of the record.
};
