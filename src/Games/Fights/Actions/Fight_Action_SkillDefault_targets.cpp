// Whom a skill can reach, and whom of them it strikes.

#include "Games/Fights/Actions/Fight_Action_SkillDefault.h"
#include "Games/Fights/Fight.h"
#include "Games/Fights/fight_words.h"
#include "Games/Models/records.h"
#include "StaticDatas/SData_Buff.h"
#include "StaticDatas/SData_Skills.h"
#include "object/random.h"
#include "ui/Tools/AlertSmall.h"

#include <cmath>

using Skills = SData_Skills;

// What the player or a rule can choose from

std::vector<Fight_Role*> Fight_Action_SkillDefault::targetCamp() const
{
    // Index 0 stays null, and so does each slot without a fighter, so callers test every entry.
    // The dead are kept here; getMinTar sorts them out itself.
    std::vector<Fight_Role*> bySlot(8);
    for (const Ref<Fight_Role>& one : Role->fight->fighters())
        if (one->camp == targetSide() && one->Position > 0 && one->Position < 8)
            bySlot[static_cast<std::size_t>(one->Position)] = one.get();
    return bySlot;
}

// Goes through the given slots in their order and returns the first that holds a living fighter.
// Without given slots the order is that of areas::nearestFirst for the user's own place.
int Fight_Action_SkillDefault::getMinTar(const Value& given)
{
    Slots order;
    for (const auto& [index, slot] : entriesOf(given))
        order.push_back(slot.integer());
    if (order.empty())
        order = areas::nearestFirst(isAttack(), Role->Position);
    const std::vector<Fight_Role*> camp = targetCamp();
    for (const int slot : order)
        if (slot > 0 && slot < 8 && camp[static_cast<std::size_t>(slot)]
            && !camp[static_cast<std::size_t>(slot)]->isDead)
            return slot;
    // When nobody in the order is alive, the first slot is returned all the same, so a result does
    // not prove that someone stands there.
    return order.front();
}

// Returns the slot of the fighter with the most bad buffs, drawn at random among equals, or 0 if
// the camp has nobody in slots 1 to 7. If nobody has a bad buff, all tie at 0 and any of them may
// be drawn.
int Fight_Action_SkillDefault::mostBadBuffs() const
{
    std::size_t most = 0;
    Slots slots;
    for (const Fight_Role* one : targetCamp()) {
        if (!one)
            continue;
        const std::size_t count = one->badBuffsAround().size();
        // A new highest count drops the slots gathered so far, and this must come before `most` is
        // raised. Counts of 1, 3, 3 leave the last two slots.
        if (count > most)
            slots.clear();
        most = std::max(most, count);
        if (count == most)
            slots.push_back(one->Position);
    }
    return slots.empty() ? 0 : slots[static_cast<std::size_t>(Random::below(static_cast<int>(slots.size())))];
}

static Slots slotsOf(const Ref<List>& given)
{
    Slots slots;
    for (const Value& slot : given->items)
        slots.push_back(slot.integer());
    return slots;
}

// Gathers what the area rules may ask for and turns their answer into a list of slot lists, one
// for each area. The nearest slot is worked out at once, the rest only when a rule calls for it.
// Those callbacks refer to locals, so the question must not outlive this call.
Ref<List> Fight_Action_SkillDefault::getCanAtkArea()
{
    const Fight& fight = *Role->fight;
    const int camp = targetSide();
    const areas::Question question = {
        .kind = TypeArea,
        .userSlot = Role->Position,
        .nearest = getMinTar(),
        .back = [&] { return slotsOf(fight.getBackPos(camp)); },
        .middle = [&] { return slotsOf(fight.getMiddlePos(camp)); },
        .nearestFromMiddle =
            [&] {
                // The slots pass through getMinTar once more, so that the empty ones and the dead
                // in this order are skipped.
                return getMinTar(areas::listOf(areas::middleFirst(Role->Position, slotsOf(fight.getFrontPos(camp)),
                    slotsOf(fight.getMiddlePos(camp)), slotsOf(fight.getBackPos(camp)))));
            },
        .mostBadBuffs = [this] { return mostBadBuffs(); },
    };
    const std::vector<Slots> found = canSelectTar ? areas::byHand(question) : areas::automatic(question);
    // A TypeArea that the rules don't know only raises an alert; the caller then gets an empty
    // list.
    if (found.empty())
        AlertSmall::showF("未处理的范围！！" + TypeArea.text());
    const Ref<List> result = list();
    for (const Slots& area : found)
        result->add(areas::listOf(area));
    return result;
}

// The blow

// The one of those alive for whom `worth` is the highest.
static Ref<List> best(const Ref<List>& from, double least, const std::function<double(Fight_Role&)>& worth)
{
    Value found;
    for (const Value& one : from->items)
        if (auto* fighter = one.as<Fight_Role>(); fighter && !fighter->isDead)
            if (const double value = worth(*fighter); value > least) {
                least = value;
                found = one;
            }
    return found.isAbsent() ? list() : list({ found });
}

// Cuts the fighters in reach down to those struck. The kinds named here choose by chance or pick a
// single fighter; for any other TypeArea the list comes back as it was, the very same object.
Ref<List> Fight_Action_SkillDefault::chooseTargets(const Ref<List>& from)
{
    if (TypeArea == Skills::TypeArea_Radom)
        return self().call<&Fight_Action_SkillDefault::onGetRandomTars>(from);
    // Negated, so that the lowest life has the highest worth: of 30 and 80, -30 beats -80.
    if (TypeArea == Skills::TypeArea_MinHp)
        return best(from, -INFINITY, [](Fight_Role& one) { return -one.get属性(attr::hp).number(); });
    // Here the share counts, not the amount: 50 of 200 gives -0.25 and beats 40 of 100 with -0.4.
    if (TypeArea == Skills::TypeArea_MinHpPer)
        return best(from, -INFINITY,
            [](Fight_Role& one) { return -one.get属性(attr::hp).number() / one.get属性(attr::hpMax).number(); });
    // Starting from 0 leaves out fighters whose attack is 0, so the result can be empty even with
    // living fighters in reach.
    if (TypeArea == Skills::TypeArea_MaxAtkPhy)
        return best(from, 0, [](Fight_Role& one) { return one.get属性(attr::物攻).number(); });
    if (TypeArea == Skills::TypeArea_MaxAtkMag)
        return best(from, 0, [](Fight_Role& one) { return one.get属性(attr::魔攻).number(); });
    return from;
}

// Gives each target's buffs the chance to mark him before the blow. The first one marked 唯一
// becomes the only target, and those after him are not checked any more.
Ref<List> Fight_Action_SkillDefault::narrowedByTaunt(const Ref<List>& targets)
{
    // The loop runs over a copy, because the buffs that act in checkBuffF may change the list.
    for (const Value& target : std::vector(targets->items)) {
        auto* one = target.as<Fight_Role>();
        if (!one)
            continue;
        one->checkBuffF(SData_Buff::BuffCheckType_被击前);
        if (!one->isMarked(mark::唯一))
            continue;
        const Ref<List> alone = list({ target });
        if (targets == Role->nowTars) // Later blows of this use aim at him, too.
            Role->nowTars = alone;
        return alone;
    }
    return targets;
}

// Takes the marked fighters first, drops some by chance if they are too many, then fills up by
// chance from the whole list. With 3 wanted, one marked and no repeats, he is struck along with
// two of the others.
Ref<List> Fight_Action_SkillDefault::onGetRandomTars(const Ref<List>& from)
{
    // An inner action, if there is one, makes the whole choice in place of this one.
    if (const Made<Fight_Action_SkillDefault> inner = inside())
        return inner.call<&Fight_Action_SkillDefault::onGetRandomTars>(from);
    const Value number = Dic_Values["攻击人数"];
    // A negative number must become 0 before the cast, or it would turn into a huge size and the
    // filling below would go on and on.
    const std::size_t wanted = static_cast<std::size_t>(std::max(0, number.integer()));
    const auto takeAny = [](std::vector<Value>& pool, bool removes) {
        const auto place = pool.begin() + Random::below(static_cast<int>(pool.size()));
        // Copied before the erasing, which would leave another element, or none, at this place.
        // The pool must not be empty.
        const Value taken = *place;
        if (removes)
            pool.erase(place);
        return taken;
    };
    const Ref<List> chosen = list();
    for (const Value& one : std::vector(from->items))
        if (auto* fighter = one.as<Fight_Role>(); fighter && !fighter->isDead) {
            fighter->checkBuffF(SData_Buff::BuffCheckType_Random);
            if (fighter->isMarked(mark::选中) || fighter->isMarked(mark::唯一))
                chosen->add(one);
        }
    while (!number.isAbsent() && chosen->items.size() > wanted)
        takeAny(chosen->items, true);
    const Value repeats = Dic_Values["重复"];
    // Repeats are the rule: only a "重复" that is present and false forbids them. With 5 wanted from
    // 2 fighters, repeats give 5 entries, otherwise there are 2.
    const bool isOnce = !repeats.isAbsent() && !repeats;
    std::vector<Value> pool = from->items;
    // Without repeats the marked ones must leave the pool, or they could be drawn a second time.
    if (isOnce)
        std::erase_if(pool, [&](const Value& one) { return chosen->indexOf(one) >= 0; });
    while (!pool.empty() && chosen->items.size() < wanted)
        chosen->add(takeAny(pool, isOnce));
    return chosen;
}
