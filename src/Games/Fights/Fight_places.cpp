// Who stands where in a fight.

#include "Games/Fights/Buffs/Fight_Buff_TempAdd.h"
#include "Games/Fights/Fight.h"
#include "Games/Fights/Fight_AI.h"
#include "StaticDatas/tables.h"
#include "shell/warn.h"

// The order matters here: bad slots and unknown roles are turned away first, then the fighter
// replaces any namesake, and he gets his figure, temporary buff and row buff before startF begins
// his part in the fight.
void Fight::placeFighter(const Value& info)
{
    const int slot = info["位置"].integer();
    if (slot < 1 || slot > 7)
        return warn({ "没有位置！" + info["ID"].toText() });
    if (SData_Faces::entry(info["RoleID"]).isAbsent()) // Nobody knows what he looks like.
        return;
    const Ref<Fight_Role> fighter = make<Fight_Role>(info, this);
    // A fighter with the same ID leaves the list and is destroyed before the new one enters, so an
    // ID never stands twice in m_fighters.
    if (const Ref<Fight_Role> former = getRole(fighter->ID)) {
        warn({ "重复的角色ID：" + fighter->ID.toText() });
        std::erase(m_fighters, former);
        former->destroyF();
    }
    m_fighters.push_back(fighter);
    Dic_roles->set(fighter->ID, fighter);
    // Camp 2 is driven by an AI from its own row, and what it drops is looked up by slot, so slot
    // 3 takes entry 3.
    if (fighter->camp == 2) {
        make<Fight_AI>(fighter.get(), fighter->row()["AI"]);
        fighter->drop = fightInfo["掉落"][slot];
    }
    if (!m_stage->place(*fighter))
        throw Error("没有位置！");
    fighter->changeRoleFlag("站立");
    make<Fight_Buff_TempAdd>(fighter.get(), record());
    layFormationBuff(fighter);
    fighter->startF();
}

void Fight::layFormationBuff(const Ref<Fight_Role>& fighter)
{
    // The names are indexed by the value of areas::Row, so their order must match that of Row.
    static constexpr const char* names[] = { "前排", "中排", "后排" };
    const char* row = names[static_cast<int>(areas::rowOf(fighter->Position))];
    if (const Value id = SData_Other::getInstance()->Dic["编队buff"][row]["buffid"]; !id.isAbsent())
        fighter->layBuff(id);
}

// The pointers are borrowed from m_fighters and hold only as long as the fighters stay in it.
std::vector<Fight_Role*> Fight::living(int camp) const
{
    std::vector<Fight_Role*> found;
    for (const Ref<Fight_Role>& one : m_fighters)
        if (one->camp == camp && !one->isDead)
            found.push_back(one.get());
    return found;
}

// The dead count too: the first fighter listed at that position is given, or null when nobody
// stands there.
Ref<Fight_Role> Fight::getRoleByPostion(int po, int camp) const
{
    for (const Ref<Fight_Role>& one : m_fighters)
        if (one->camp == camp && one->Position == po)
            return one;
    return nullptr;
}

using areas::Row;

// Death is not checked, so a row whose fighters have all fallen still counts as occupied as long
// as they remain in m_fighters.
bool Fight::wasPlacedIn(Row row, int camp) const
{
    return std::ranges::any_of(m_fighters,
        [&](const Ref<Fight_Role>& one) { return one->camp == camp && areas::rowOf(one->Position) == row; });
}

static Ref<List> listOf(Row row) { return areas::listOf(areas::slotsOf(row)); }

// The front is the foremost row that the camp filled: with only the middle and back rows filled,
// it is the middle.
Ref<List> Fight::getFrontPos(int camp) const
{
    return listOf(wasPlacedIn(Row::Front, camp) ? Row::Front
            : wasPlacedIn(Row::Middle, camp)    ? Row::Middle
                                                : Row::Back);
}

Ref<List> Fight::getMiddlePos(int camp) const
{
    // A middle of its own exists only with all three rows filled. With just front and back, the
    // middle falls back to the front row.
    const bool hasAll = wasPlacedIn(Row::Front, camp) && wasPlacedIn(Row::Middle, camp) && wasPlacedIn(Row::Back, camp);
    return hasAll ? listOf(Row::Middle) : getFrontPos(camp);
}

Ref<List> Fight::getBackPos(int camp) const
{
    return listOf(wasPlacedIn(Row::Back, camp) ? Row::Back : wasPlacedIn(Row::Middle, camp) ? Row::Middle : Row::Front);
}

Ref<List> Fight::Arr_scenceBuff() const
{
    const Ref<List> all = list();
    for (const Made<Fight_Buff>& buff : m_sceneBuffs)
        all->add(buff);
    return all;
}
