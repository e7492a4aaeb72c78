#include "Games/Fuben/lasting_buffs.h"

#include "Games/Models/RoleModel.h"
#include "Games/Models/records.h"

static void tick(RoleModel& hero, const Ref<List>& buffs, const auto& onHurt)
{
    const Value& state = hero.infoTemp;
    if (state["hp"].isAbsent())
        state.set("hp", hero.getMaxHP());
    const Ref<List> left = list();
    for (const Value buff : *buffs) {
        // Lasting buffs kill nobody, and bring nobody back.
        if (const double hp = state["hp"].number(); hp > 0) {
            state.set("hp", std::max(hp - buff["hp"].number(), 1.0));
            onHurt(&hero, buff["hp"]);
        }
        const double time = buff["time"].number();
        if (time <= 1)
            continue;
        buff.set("time", time - 1);
        left->add(buff);
    }
    if (left->length() > 0)
        state.set("buff", left);
    else
        state.as<Map>()->remove("buff");
}

bool tickLastingBuffs(const Value& party, const std::function<void(const Ref<RoleModel>&, const Value&)>& onHurt)
{
    bool isAnybodyHurt = false;
    for (const auto& [id, value] : entriesOf(party)) {
        const Ref<RoleModel> hero = value.as<RoleModel>();
        const Ref<List> buffs = hero->infoTemp["buff"].as<List>();
        if (!buffs)
            continue;
        isAnybodyHurt = true;
        tick(*hero, buffs, onHurt);
    }
    return isAnybodyHurt;
}
