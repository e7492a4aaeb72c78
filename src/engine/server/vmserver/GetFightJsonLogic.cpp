#include "engine/server/vmserver/GetFightJsonLogic.h"

#include "engine/base/Util.h"
#include "engine/server/RoleInfo.h"
#include "engine/server/vmserver/GetFightPropLogic.h"
#include "object/random.h"

REFLECT(GetFightJsonLogic, Object, getInstance, start, addPropArr);

void GetFightJsonLogic::start(const Ref<Map>& answer, const Value& cs)
{
    RequestHandler::useTable("guaiwuNPCbiao", cs, [=, this](const Value& monsters) {
        answer->set("fightID", "r_" + Value(Random::below(1000)).toText());
        const Value stage = answer->get("stage");
        if (stage["uiType"].isAbsent())
            stage.set("uiType", "4");
        const Ref<List> drops = list();
        if (const Ref<List> group = Util::clone(monsters["怪物组"][stage["warid"]]).as<List>()) {
            for (int index = group->length(); index-- > 0;)
                fill(group->at(index), monsters, drops);
            answer->set("mosterGroup", group);
        }
        cs.set("data", answer);
        GetFightPropLogic::getInstance()->parse(record({ { "propArr", drops }, { "cs", cs } }));
    });
}

void GetFightJsonLogic::fill(const Value& entry, const Value& monsters, const Ref<List>& drops)
{
    const Value row = monsters["怪物表"][entry["monsterId"]][0];
    if (row.isAbsent())
        return;
    entry.set("data", row);
    addPropArr(row, drops, entry);
}

Ref<List> GetFightJsonLogic::addPropArr(const Value& moster, const Ref<List>& drops, const Value& entry)
{
    const Value job = RoleInfo::getInstance()->job();
    const Ref<List> groups = list();
    for (const Text& column : { Text("rewardpa_g"), "rewardpa_" + job.toText() }) {
        const Ref<List> names = ("" + moster[column].text()).characters()->split("|");
        for (const Value& name : names->items)
            if (const Text group = name.text().trimmed(); !group.isEmpty())
                groups->add(group);
    }
    if (groups->length() == 0)
        return drops;
    const Ref<List> all = drops ? drops : list();
    all->add(record({ { "arr", groups }, { "data", moster }, { "mo", entry } }));
    return all;
}
