#include "engine/server/vmserver/GetFightPropLogic.h"

#include "engine/assets/QAssetManager.h"
#include "engine/base/Util.h"
#include "engine/base/tell.h"
#include "engine/server/RoleInfo.h"
#include "engine/server/records.h"
#include "engine/server/vmserver/GetCurrScript.h"
#include "engine/server/vmserver/VMServer.h"
#include "object/random.h"

REFLECT(GetFightPropLogic, Object, getInstance, parse);

static constexpr int mostMonsters = 1000; // A wild number in a table must not fill the memory.

// Takes a row by its weight, and leaves it out of the next draws. Undefined when there is none left.
static Value draw(std::vector<Value>& rows)
{
    const auto weightOf = [](const Value& row) { return std::max(0, amountOf(row["snum"])); };
    double all = 0;
    for (const Value& row : rows)
        all += weightOf(row);
    double place = Random::next() * all;
    for (auto row = rows.begin(); row != rows.end(); ++row)
        if ((place -= weightOf(*row)) < 0) {
            const Value drawn = *row;
            rows.erase(row);
            return drawn;
        }
    return {};
}

static Value drawAll(const Value& table)
{
    const auto* given = table.as<List>();
    std::vector<Value> rows = given ? given->items : std::vector<Value>();
    const auto counted = std::ranges::find_if(rows, [](const Value& row) { return amountOf(row["rnum"]) != 0; });
    const int draws = counted == rows.end() ? 1 : amountOf((*counted)["rnum"]);
    const Ref<List> found = list();
    for (int count = 0; count < draws && !rows.empty(); ++count) {
        const Value drawn = draw(rows);
        if (drawn["pid"].isAbsent())
            continue;
        if (drawn["num"].isAbsent())
            drawn.set("num", 1);
        found->add(drawn);
    }
    return found->length() > 0 ? Value(found) : Value(nullptr);
}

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
            monster["propObj"][name].as<List>()->add(drawAll(tables->get(name)));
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
