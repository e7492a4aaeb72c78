#include "stand_ins.h"

#include <list>

namespace {

class Equipment : public Object {
public:
    void construct(int id) { NetID = id; }
    void setInfo(const Value& info)
    {
        Name = info["Name"].text();
        baseID = info["baseid"].integer();
        rank = info.has("品质") ? info["品质"].integer() : rank;
        dicBaseValue = info["基础属性"];
    }

    Text Name;
    int NetID = 0, baseID = 0, rank = 0;
    Value dicBaseValue;
};

} // namespace

REFLECT(Probe, Object, arguments, Lv, applied, setDefaultValueByDic);
REFLECT(Equipment, Object, setInfo, Name, NetID, baseID, rank, dicBaseValue);

void registerStandIns()
{
    static std::list<Class> standIns;
    const auto add = [](const char* name, Class& base, Class::Create create) {
        if (!Class::named(name))
            standIns.emplace_back(name, base, std::span<const Member>(), create);
    };
    for (const char* name : { "WeaponModel", "ArmorModel" })
        add(name, classOf<Equipment>(), reflection::create<Equipment>);
    for (const char* name : { "Fight_Buff", "Fight_Action_SkillDefault" })
        add(name, classOf<Probe>(), reflection::create<Probe>);
    add("Fight_Buff_Probe", *Class::named("Fight_Buff"), reflection::create<Probe>);
    add("Fight_Action_Probe", *Class::named("Fight_Action_SkillDefault"), reflection::create<Probe>);
}
