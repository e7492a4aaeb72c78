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

static void drawFor(const Value& drops, const Ref<Map>& tables)
{
    const Value monster = drops["mo"];
    if (monster["propObj"].isAbsent())
        monster.set("propObj", record());
    const int monsters = std::clamp(amountOf(monster["num"]), 1, mostMonsters);
    for (const Value& name : drops["arr"].to<Ref<List>>()->items) {
        if (monster["propObj"][name].isAbsent())
            monster["propObj"].set(name, list());
        for (int count = 0; count < monsters; ++count)
            monster["propObj"][name].as<List>()->add(drawDrops(tables->get(name)));
    }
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
            drawFor(one, tables);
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
