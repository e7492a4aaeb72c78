#include "stand_ins.h"

#include <list>

REFLECT(Probe, Object, arguments, Lv, applied, setDefaultValueByDic);

void registerStandIns()
{
    static std::list<Class> standIns;
    if (standIns.empty())
        for (const auto& [name, base] : { std::pair("Fight_Buff_Probe", "Fight_Buff"),
                 std::pair("Fight_Action_Probe", "Fight_Action_SkillDefault") })
            standIns.emplace_back(name, *Class::named(base), std::span<const Member>(), reflection::create<Probe>);
}
