#include "engine/server/vmserver/GetFightPropLogic.h"

#include "engine/assets/QAssetManager.h"
#include "engine/base/Util.h"
#include "engine/base/tell.h"
#include "engine/server/RoleInfo.h"
#include "engine/server/drops.h"
#include "engine/server/records.h"
#include "engine/server/vmserver/GetCurrScript.h"
#include "engine/server/vmserver/VMServer.h"

REFLECT(GetFightPropLogic, Object, getInstance, parse);

static constexpr int mostMonsters = 1000; // A wild number in a table must not fill the memory.

// By table, what each of the monsters drops. A table that is named twice is drawn from twice.
static Ref<Map> dropsOf(const Value& monster, const Ref<List>& names, const Ref<Map>& tables)
{
    const Ref<Map> drops = record();
    const int monsters = std::clamp(amountOf(monster["num"]), 1, mostMonsters);
    for (const Value& name : names->items) {
        if (!drops->has(name))
            drops->set(name, list());
        for (int count = 0; count < monsters; ++count)
            drops->get(name).as<List>()->add(drawDrops(tables->get(name)));
    }
    return drops;
}

void GetFightPropLogic::parse(const Value& run, const Function& completion)
{
    const Ref<List> drops = run["propArr"].to<Ref<List>>();
    const Ref<Map> tables = record();
    for (const Value& one : drops->items)
        for (const Value& name : one["arr"].to<Ref<List>>()->items)
            tables->set(name, nullptr);

    const auto finish = [=] {
        for (const Value& one : drops->items)
            one["mo"].set("propObj", dropsOf(one["mo"], one["arr"].to<Ref<List>>(), tables));
        for (const auto& [name, table] : *tables) // They are read anew for each fight.
            GetCurrScript::serverAsseManager()->disposeLib(table);
        if (completion)
            tell(completion, { run });
        else
            VMServer::sendToClient(run["cs"]["data"], run["cs"]);
    };
    if (tables->size() == 0)
        return finish();
    const auto left = std::make_shared<int>(tables->size());
    const Ref<List> names = tables->keys();
    for (const Value& name : names->items)
        RoleInfo::getInstance()->getPropGroup(name.text(), [=](const Value& table) {
            tables->set(name, table);
            if (--*left == 0)
                finish();
        });
}
