#include "server/roles.h"

#include "object/class.h"
#include "object/serial.h"
#include "server/data.h"

#include <cmath>

static Value jobOf(const Value& role) { return Data::rules("heroes")["职业"][role["baseid"].integer() / 10]; }

Ref<Map> Roles::make(int id, int baseid, int level)
{
    const Ref<Map> role = record({ { "id", id }, { "baseid", baseid }, { "等级", level },
        { "品质", baseid == mainRole ? 3 : baseid % 10 }, { "星级", 1 }, { "星级经验", 0 }, { "当前经验", 0 } });
    const Value job = jobOf(role);
    role->set("职业", job["职业"]);
    role->set("昵称", job["昵称"][0]);
    const Ref<Map> skills = dictionary();
    for (const Value& skill : *job["起始技能"].to<Ref<List>>())
        skills->set(skill, 1);
    for (const Value& skill : *job["可学技能"].to<Ref<List>>())
        skills->set(skill, 0);
    role->set("拥有技能", skills);
    role->set("装备技能", job["起始技能"]);
    role->set("装备", record({ { "武器", -1 }, { "防具", dictionary() } }));
    role->set("宝石", dictionary({ { 1, list() }, { 2, list() }, { 3, list() } }));
    role->set("特质", record({ { "正面", dictionary() }, { "负面", dictionary() } }));
    if (baseid == mainRole)
        role->set("主角", 1);
    refresh(*role);
    return role;
}

void Roles::refresh(Map& role)
{
    const Value rules = Data::rules("heroes"), values = deepCopy(jobOf(&role)["属性"]);
    const double level = role.get("等级").number();
    const double factor = (1 + rules["每级成长"].number() / 100 * (level - 1))
        * (1 + rules["品质成长"][role.get("品质")].number() / 100)
        * (1 + rules["每星成长"].number() / 100 * (role.get("星级").number() - 1));
    for (const Value& name : *rules["成长属性"].to<Ref<List>>())
        values.set(name, std::floor(values[name].number() * factor + 1e-6));
    role.set("属性", values);
    role.set("所需经验", rules["每级经验"].number() * level);
}
