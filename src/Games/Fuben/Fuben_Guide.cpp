#include "Games/Fuben/Fuben_Guide.h"

#include "Games/Fuben/Map/MAP_CompOne.h"
#include "Games/Fuben/Map/MAP_Role.h"
#include "Games/Fuben/ViewClass_Fuben.h"
#include "Games/Models/GameObjectModel.h"
#include "Games/Models/PlayerMain.h"
#include "Games/Models/records.h"
#include "Games/Models/views/GuideModel.h"
#include "StaticDatas/tables.h"

REFLECT(Fuben_Guide, Object, isShowing);

bool Fuben_Guide::isShowing() { return static_cast<bool>(GuideModel::instance); }

void Fuben_Guide::start(const Text& module, const Value& entry) const
{
    m_screen->busy(true);
    make<GuideModel>(m_screen, module, entry["副本"]);
}

// The step points at a trap, which other maps don't have there, and which may be disarmed by now.
bool Fuben_Guide::isAtTrap(const Value& step) const
{
    const Square trap = Square::fromValue(step["btn"]);
    const Ref<MAP_Item> item = m_screen->Map->getItemByRC(trap.row, trap.column);
    if (!item || !item->comp || item->comp->Name != "陷阱" || !item->comp->canBeControllAway())
        return false;
    const Square party{ m_screen->RoleMain->row, m_screen->RoleMain->col };
    for (const auto& [index, place] : entriesOf(step["坐标"]))
        if (Square::fromValue(place) == party)
            return true;
    return false;
}

void Fuben_Guide::check(const Text& kind) const
{
    if (isShowing())
        return;
    const Value steps = SData_Guide::getInstance()->Dic;
    const Value progress = PlayerMain::getInstance()->guidePosition;
    if (const Value other = steps[progress["主线"]]; other.isNumber())
        progress.set("主线", other);
    const Value main = progress["主线"];
    if (main == Value(1) || (main == Value(5) && isAtTrap(steps[5]["副本"])))
        return start("主线", steps[main]);
    const bool hasEquipment = std::ranges::any_of(entriesOf(PlayerMain::getInstance()->Dic_背包),
        [](const Map::Pair& slot) { return slot.value.as<WeaponModel>() || slot.value.as<ArmorModel>(); });
    if (progress["拾取"].isAbsent() && hasEquipment
        && !m_screen->RoleMain->walksOn()) // Nobody opens his bag on his way.
        start("拾取", steps["拾取"]);
    else if (progress["陷阱解除"].isAbsent() && kind == "陷阱解除")
        start("陷阱解除", steps["陷阱解除"]);
}
