// A hero of the player, or for the start of a fight a monster. Screens may hold one on after it left the party.

#pragma once

#include "object/class.h"

#include <map>

class EquipmentModel;

class RoleModel final : public Object {
public:
    void destroyF();

    int NetID = 0;
    int baseID = 0; // The kind: it names the figure ("Role811") and the head.
    int job = 0; // The number by which "职业" sorts heroes.
    Text jobName;
    Text Name;
    int Lv = 1;
    int Rank = 0; // 1 to 5
    int Star = 0;
    int StarExp = 0;
    int Exp = 0;
    int ExpNeed = 0; // The experience that the next level needs.
    bool isMainRole = false; // The player's own hero.
    Value DicEquipe = nullptr; // "武器": a WeaponModel; "防具": ArmorModel by position
    Value DicSkills = nullptr; // SkillModel by id
    Value Arr_SkillEquip = nullptr; // Ids of the active skills that he takes into fights.
    Value DicGem = nullptr; // Rows "1", "2" and "3": item id by socket; -1 or nothing for an empty one
    int baseBuff = 0; // The buff with which each of his fights begins.
    Value Dic_Trait = nullptr; // "正面" and "负面": records by id
    Value infoTemp = nullptr; // His dungeon state: "hp", "hpMax", and "buff", a list of {"ID", "time", "hp", "name"}
    bool isTemp_lvup = false; // True: he rose a level in the last fight, and the dungeon has not shown it yet.
    int isTemp_exp = 0;
    Value DicValues = dictionary(); // Numbers, texts and records by name

    void initRoleInfo(const Value& info); // Takes what the record holds, and leaves the rest as it is.

    void setDicValue(const Value& values); // Sets these values, whatever they were before.
    // "生命" is "hp", and "10%" counts as 10 under the name with a "%". What there is already is added to, unless
    // forced.
    void onChangeValues(const Text& name, const Value& value, bool force = false);
    Value getValues(const Text& name, bool nullToZero = true) const;

    std::vector<int> traitIds(const Text& side) const; // `side`: "正面" or "负面". The order is that of all screens.

    int getFightNowHP();
    int getMaxHP();
    void onRefreshTempInfos();
    Text getHeadIcon() const;
    Text toText() const override;

    // What the fight makes its fighter of: {"rm", "ID", "RoleID", "Name", "Lv", "baseBuff", "属性", "技能", "特质",
    // "武器buff", "防具buff1"..., "上次buff"}. With `needBuffValue` the values hold what permanent buffs give, which
    // the fight itself adds.
    Ref<Map> getFightRoleInfo(bool needBuffValue = false);
    // The same record, as if he wore these.
    Ref<Map> getFightRoleInfoWithEquip(const Ref<List>& pieces, bool needBuffValue = false);
    Ref<List> checkFoodBuff(); // {"type", "role", "value"}: what food does to him and those who eat with him.

private:
    void changeEquipment(const Value& info);
    std::map<int, Ref<EquipmentModel>> worn() const; // The pieces that he wears, by slot.
};

template <>
Class& classOf<RoleModel>();
