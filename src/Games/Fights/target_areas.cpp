/*
 * Works out which slots a skill can strike. The two order functions say in which sequence slots
 * are searched for a target; what such a search finds comes back in a Question, which automatic
 * and byHand turn into areas by the kind of skill. Nothing here looks at fighters: who is alive or
 * carries buffs is known only through the Question's numbers and callbacks.
 */
#include "Games/Fights/target_areas.h"

#include "StaticDatas/SData_Skills.h"

using Skills = SData_Skills;

static const Slots everybody = { 1, 2, 3, 4, 5, 6, 7 };

// Expects a slot from 1 to 7 and does not check it: 0 would count as middle, 8 as back.
areas::Row areas::rowOf(int slot) { return slot == 1 ? Row::Front : slot <= 4 ? Row::Middle : Row::Back; }

Slots areas::slotsOf(Row row)
{
    return row == Row::Front ? Slots{ 1 } : row == Row::Middle ? Slots{ 2, 3, 4 } : Slots{ 5, 6, 7 };
}

Ref<List> areas::listOf(const Slots& slots)
{
    const Ref<List> result = list();
    for (const int slot : slots)
        result->add(slot);
    return result;
}

// An attacker searches his own column first within a row, then the others: from slot 7 the middle
// row is tried as 4, 3, 2. Other skills take the slots in plain order.
Slots areas::nearestFirst(bool isAttack, int userSlot)
{
    if (!isAttack || userSlot == 2 || userSlot == 5)
        return everybody;
    if (userSlot == 1 || userSlot == 3 || userSlot == 6)
        return { 1, 3, 2, 4, 6, 5, 7 };
    return { 1, 4, 3, 2, 7, 6, 5 };
}

// Takes the middle row, then the front, then the back. The places are positions in the rows as
// passed, not slot numbers, and those beyond a row's end are skipped. With full rows a user in
// slot 3 gets 3, 4, 2, then 1, then 6, 7, 5.
Slots areas::middleFirst(int userSlot, const Slots& front, const Slots& middle, const Slots& back)
{
    const bool isCentre = userSlot == 1 || userSlot == 3 || userSlot == 6;
    const bool isUpper = userSlot == 2 || userSlot == 5;
    Slots order;
    for (const Slots* row : { &middle, &front, &back })
        for (const std::size_t place : isCentre ? Slots{ 1, 2, 0 } : isUpper ? Slots{ 0, 1, 2 } : Slots{ 2, 1, 0 })
            if (place < row->size())
                order.push_back((*row)[place]);
    return order;
}

// For these kinds both ways of choosing offer the whole side, so the area does not yet tell who
// will be hit.
static bool choosesWhenItStrikes(const Key& kind)
{
    return kind == Skills::TypeArea_Radom || kind == Skills::TypeArea_MinHp || kind == Skills::TypeArea_MinHpPer
        || kind == Skills::TypeArea_MaxAtkPhy || kind == Skills::TypeArea_MaxAtkMag;
}

// Calls a callback only for the kind that needs it; that one must be filled, since calling an
// empty std::function throws.
std::vector<Slots> areas::automatic(const Question& question)
{
    const Key& kind = question.kind;
    const int n = question.nearest;
    if (kind == Skills::TypeArea_Single)
        return { { n } };
    if (kind == Skills::TypeArea_Self)
        return { { question.userSlot } };
    // The line runs from the nearest fighter backwards: 1 gives 1, 3, 6, while 3 gives 3 and 6,
    // and 6 only itself. Slots before him need no place, because nearestFirst puts them earlier
    // and they were passed over.
    if (kind == Skills::TypeArea_LineHorizontal)
        return { n == 1 ? Slots{ 1, 3, 6 } : n <= 4 ? Slots{ n, n + 3 } : Slots{ n } };
    if (kind == Skills::TypeArea_LineVertical)
        return { areas::slotsOf(areas::rowOf(n)) };
    if (kind == Skills::TypeArea_CrossStart)
        return { n == 1 ? Slots{ 1, 2, 3, 4, 6 } : Slots{ n, n + 2, n + 3, n + 4, n + 6 } };
    if (kind == Skills::TypeArea_All || choosesWhenItStrikes(kind))
        return { everybody };
    if (kind == Skills::TypeArea_SPE_MFB)
        return { { question.nearestFromMiddle() } };
    if (kind == Skills::TypeArea_HaveBadBuff) {
        // Slots start at 1, so 0 can stand for nobody; the skill then takes the nearest one.
        const int found = question.mostBadBuffs();
        return { { found ? found : n } };
    }
    return {};
}

// Makes a separate area of each slot, so that the player picks single fighters. An empty row gives
// no areas.
static std::vector<Slots> oneByOne(const Slots& slots)
{
    std::vector<Slots> areas;
    for (const int slot : slots)
        areas.push_back({ slot });
    return areas;
}

std::vector<Slots> areas::byHand(const Question& question)
{
    const Key& kind = question.kind;
    if (kind == Skills::TypeArea_Single)
        return oneByOne(everybody);
    if (kind == Skills::TypeArea_BackSingle)
        return oneByOne(question.back());
    if (kind == Skills::TypeArea_MiddleSingle)
        return oneByOne(question.middle());
    if (kind == Skills::TypeArea_LineHorizontal)
        return { { 1, 3, 6 }, { 2, 5 }, { 4, 7 } };
    if (kind == Skills::TypeArea_LineVertical)
        return { slotsOf(Row::Front), slotsOf(Row::Middle), slotsOf(Row::Back) };
    // One cross for each slot, its centre listed first, then the neighbours before, beside and
    // behind it: 3 touches 1, 2, 4 and 6, while 1 has only 3 behind it.
    if (kind == Skills::TypeArea_CrossMiddle)
        return { { 1, 3 }, { 2, 3, 5 }, { 3, 1, 2, 4, 6 }, { 4, 3, 7 }, { 5, 2, 6 }, { 6, 3, 5, 7 }, { 7, 4, 6 } };
    if (kind == Skills::TypeArea_All || choosesWhenItStrikes(kind))
        return { everybody };
    if (kind == Skills::TypeArea_SPE_MFB)
        return { everybody, { question.nearestFromMiddle() } };
    return {};
}
