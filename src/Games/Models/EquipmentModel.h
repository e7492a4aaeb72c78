// What weapons and pieces of armour have in common.

#pragma once

#include "object/class.h"

class RoleModel;

class EquipmentModel : public Object {
public:
    void construct(int id) { NetID = id; } // The id is 0 where nobody owns it yet.
    void destroyF() { retire(); }
    void setInfo(const Value& info); // `info`: the server's record. A further one changes the piece.

    int NetID = 0;
    int baseID = 0;
    int RoleID = 0; // The hero who wears it; 0 or less for nobody.
    int UID = 0; // The player who owns it.
    Text Name;
    int rank = 0; // 1 to 5
    int position = 0; // The part of the body that armour is for, 1 to 5.
    int lv = 1;
    Value jobs = nullptr; // The hero kinds that may wear it; -1 in front: all.
    Value dicBaseValue = nullptr;
    Value dicValues = nullptr; // What it gives besides, and texts under "buff描述...".
    Text strIntro;
    int priceSold = 0;
    int setID = 0;
    Value buffs = nullptr; // The buffs that it carries, by id: what it changes of their values.
    Text urlIcon;
    bool isChecked = false; // The player knows what it is; no hero wears it before.
    int Num = 1;

    Text getURL() const; // The icon's symbol.
    virtual Text getTypeString() const = 0; // "稀有武器"
    Text getBaseValueString() const; // "+100物攻,+5%暴击率"
    bool isFitJob(int role) const; // `role`: a hero kind.
    void getFightValue(const Ref<RoleModel>& role) const; // Adds what the piece gives to the hero's values.
    Text toText() const override;

protected:
    virtual Value row() const = 0; // Its row in the table.
    virtual Text buffName() const = 0; // The name under which the hero's values hold its buffs.
    virtual bool isFightValue(const Text& name) const = 0; // Whether this one of dicValues counts in a fight.
};

template <>
Class& classOf<EquipmentModel>();
