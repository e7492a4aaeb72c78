// What a blow does on its way from the attacker's strength to the loss of life. Skills, explosions and reflected blows,
// the log and the enemies' choice take the same steps.
//
// Every result is a whole number, cut toward zero.

#pragma once

#include "object/value.h"

class Fight_Role;

// The whole numbers come first: 100 times 2.05 is a little less than 205.
int percentOf(double amount, double percent);

struct Damage {
    int physical = 0;
    int magic = 0;

    int sum() const { return physical + magic; }
    Damage share(double percent) const; // 150 for a critical hit
    Damage raised(double percentPhysical, double percentMagic) const;

    Damage afterDefence(Fight_Role& target) const; // A tenth of the damage always gets through.
    Damage afterReductions(Fight_Role& target) const; // Takes off the target's percentages.
    Damage afterRepeats(int before, double decay) const; // `before`: the blows that the same skill has struck already.
    Damage afterBuffs(const Value& reductions) const; // {"物理", "魔法"}: lists of amounts, or of percentages as texts.

    Value record() const; // {"物理", "魔法"}
    Value toValue() const; // [physical, magic], as scripts have it.
    static Damage fromValue(const Value&);
};

// The steps of a blow, from the skill's attack up to what the target's buffs have their say on.
struct Blow {
    Damage attack = {};
    Damage defended = {};
    Damage reduced = {};
    bool isCritical = false;

    Value toValue() const; // [physical, magic, critical]
    static Blow fromValue(const Value&);
};
