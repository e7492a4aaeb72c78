/*
 * Soaks up hurt until its strength Num is used up. Each hit reaches onEffectF, which takes from
 * the hit what Num covers and ends the shield at 0. A second shield isn't kept beside the first
 * but adds its strength to it.
 */
#include "Games/Fights/Buffs/Fight_Buff_Shield.h"

#include "Games/Fights/Fight_Role.h"
#include "Games/Fights/fight_words.h"
#include "StaticDatas/SData_Buff.h"

REFLECT(Fight_Buff_Shield, Fight_Buff, Num);

void Fight_Buff_Shield::construct(Fight_Role* holder, const Value& row, Fight_Role* from)
{
    // Num must be known before the base call, since onSuperpose may need it during the laying.
    // With a maker it is a percentage of his 魔攻: 150 with 200 gives 300; without one it is the
    // plain number.
    const double strength = row["特殊"]["护盾"].number();
    Num = toInt32(from ? strength * from->value(attr::魔攻) * 0.01 : strength);
    // A shield's timing and stacking hold whatever the row says, and already while it is being laid.
    const Ref<Map> own = record();
    // Copied, so that the two entries set below don't change the shared row.
    if (const auto* given = row.as<Map>())
        for (const auto& [key, value] : *given)
            own->set(key, value);
    own->set("生效时间", SData_Buff::BuffCheckType_被击后);
    own->set("叠加", SData_Buff::TypeSuperpose_need);
    Fight_Buff::construct(holder, own);
}

void Fight_Buff_Shield::onSuperpose(Fight_Buff* held)
{
    if (auto* shield = dynamic_cast<Fight_Buff_Shield*>(held))
        shield->Num += Num;
}

void Fight_Buff_Shield::onEffectF(const Key&, const Value& hit)
{
    if (hit["物理"].isAbsent() && hit["魔法"].isAbsent())
        return;
    // Physical hurt is served first: a Num of 100 against 70 and 50 takes off 70 and 30, lets 20
    // magic through and is spent.
    for (const char* kind : { "物理", "魔法" }) {
        const int taken = std::min(hit[kind].integer(), Num);
        takeOff(kind, taken);
        Num -= taken;
    }
    if (Num <= 0)
        endF();
}
