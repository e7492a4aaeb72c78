/*
 * Changes the holder's mp at any check whose key has an entry in dicSpeValues, by the amount found
 * there; other checks pass without effect.
 */
#include "Games/Fights/Buffs/Fight_Buff_Magic.h"

#include "Games/Fights/Fight_Role.h"
#include "Games/Fights/fight_words.h"

REFLECT(Fight_Buff_Magic, Fight_Buff);

void Fight_Buff_Magic::construct(Fight_Role* holder, const Value& row) { Fight_Buff::construct(holder, row); }

void Fight_Buff_Magic::checkF(const Key& key, const Value&)
{
    if (const Value more = dicSpeValues[key.toValue()]; !end && Role && !more.isAbsent())
        Role->change属性(attr::mp, more);
}
