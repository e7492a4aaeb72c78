#include "engine/server/records.h"

#include "object/map.h"

Value lastWith(const Ref<List>& records, const char* key, const Value& value)
{
    for (int index = records && !value.isAbsent() ? records->length() : 0; index-- > 0;)
        if (records->at(index)[key].looselyEquals(value))
            return records->at(index);
    return nullptr;
}

bool addThing(const Ref<List>& things, const Value& itemId, int num)
{
    const Value held = lastWith(things, "itemId", itemId);
    if (held.isAbsent())
        things->add(record({ { "itemId", itemId }, { "num", num } }));
    else
        held.set("num", sumOf(amountOf(held["num"]), num));
    return held.isAbsent();
}

void countFight(const Value& fights, const Value& sceneid, bool isWin)
{
    if (fights[sceneid].isAbsent())
        fights.set(sceneid, record());
    const Value scene = fights[sceneid];
    const char* const count = isWin ? "winNum" : "loseNum";
    scene.set(count, sumOf(amountOf(scene[count]), 1));
}
