/*
 * Takes an attack down to the damage that lands, keeping the physical and magic parts apart. The
 * steps for defence, reductions, repeats and buffs return a new Damage and leave the old one
 * alone, so a caller chains them, and their order changes the result.
 */
#include "Games/Fights/damage.h"

#include "Games/Fights/Fight_Role.h"
#include "Games/Fights/fight_words.h"
#include "Games/Models/records.h"

int percentOf(double amount, double percent) { return toInt32(amount * percent * 0.01); }

Damage Damage::share(double percent) const { return { percentOf(physical, percent), percentOf(magic, percent) }; }

Damage Damage::raised(double percentPhysical, double percentMagic) const
{
    return { toInt32(physical + physical * percentPhysical * 0.01), toInt32(magic + magic * percentMagic * 0.01) };
}

// Subtracts the defence, but falls back to a tenth of the attack when less than that would remain:
// 100 against 60 leaves 40, 100 against 95 leaves 10.
static int defend(double attack, double defence)
{
    const double share = (attack - defence) / attack; // No attack gives whatever a negative defence adds.
    return std::max(0, toInt32(share < 0.1 ? attack / 10 : attack - defence));
}

Damage Damage::afterDefence(Fight_Role& target) const
{
    return { defend(physical, target.value(attr::物防)), defend(magic, target.value(attr::魔防)) };
}

Damage Damage::afterReductions(Fight_Role& target) const
{
    return raised(-target.value(attr::物理减免), -target.value(attr::魔法减免));
}

// The decay is a fraction, not a percentage, and it compounds: with 0.2 and two earlier blows, 100
// goes to 80 and then 64.
Damage Damage::afterRepeats(int before, double decay) const
{
    Damage left = *this;
    for (; before > 0 && decay != 0; --before)
        left = { toInt32(left.physical - left.physical * decay), toInt32(left.magic - left.magic * decay) };
    return left;
}

// The order of the list counts: 100 with "20%" and then 30 goes to 80 and 50, the other way round
// to 70 and 56.
static int reduce(double amount, const Value& reductions)
{
    for (const auto& [index, reduction] : entriesOf(reductions)) {
        if (amount <= 0)
            break;
        amount = toInt32(reduction.isText() ? amount - stringToNumber(reduction.text().slice(0, -1)) * 0.01 * amount
                                            : amount - reduction.number());
    }
    return toInt32(amount);
}

Damage Damage::afterBuffs(const Value& reductions) const
{
    return { reduce(physical, reductions["物理"]), reduce(magic, reductions["魔法"]) };
}

// The leading colons reach the global function; without them the name would mean this method.
Value Damage::record() const { return ::record({ { "物理", physical }, { "魔法", magic } }); }
Value Damage::toValue() const { return list({ physical, magic }); }
Damage Damage::fromValue(const Value& value) { return { value[0].integer(), value[1].integer() }; }

Value Blow::toValue() const { return list({ reduced.physical, reduced.magic, isCritical }); }
// Only the reduced damage and the critical mark travel, so attack and defended come back as zeros.
Blow Blow::fromValue(const Value& value)
{
    return { .reduced = Damage::fromValue(value), .isCritical = static_cast<bool>(value[2]) };
}
