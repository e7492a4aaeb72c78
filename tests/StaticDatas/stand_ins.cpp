#include "stand_ins.h"

#include <list>

REFLECT(Probe, Object, arguments, Lv, applied, setDefaultValueByDic);

void registerStandIns()
{
    static std::list<Class> standIns;
    const auto add = [](const char* name, Class& base, Class::Create create) {
        if (!Class::named(name))
            standIns.emplace_back(name, base, std::span<const Member>(), create);
    };
    for (const char* name : { "Fight_Buff", "Fight_Action_SkillDefault" })
        add(name, classOf<Probe>(), reflection::create<Probe>);
    add("Fight_Buff_Probe", *Class::named("Fight_Buff"), reflection::create<Probe>);
    add("Fight_Action_Probe", *Class::named("Fight_Action_SkillDefault"), reflection::create<Probe>);
}
