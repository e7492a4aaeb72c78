#include "engine/server/vmserver/GetCurrScript.h"

#include "engine/assets/QAssetManager.h"
#include "engine/base/SaveLogic.h"
#include "engine/base/Util.h"
#include "engine/server/records.h"
#include "engine/server/vmserver/GetFightJsonLogic.h"
#include "engine/server/vmserver/GetRoleInfo.h"
#include "engine/server/vmserver/VMServer.h"
#include "object/json.h"

REFLECT(GetCurrScript, RequestHandler, getInstance, readonly(serverAsseManager));

static constexpr const char* start = "city";
static constexpr const char* lastScene = "defaultScript";

Ref<QAssetManager> GetCurrScript::serverAsseManager() { return QAssetManager::getInstance(); }

static void credit(const Value& fight)
{
    const Ref<GetRoleInfo> store = GetRoleInfo::getInstance();
    store->addFight(fight["sceneid"], static_cast<bool>(fight["isWin"]));
    if (!store->getRoleInfo())
        return;
    store->addExp(nullptr, fight["exp"]);
    store->modifyMoney(nullptr, fight["money"]);
}

Value GetCurrScript::parse(const Value& request, const Value& envelope, const Function& sendFun)
{
    const auto goTo = [&](const Value& method, const Value& from) {
        request.set("action", ""); // Should the request be begun again, nothing is credited twice.
        request.set("method", method);
        request.set("cs", from);
    };
    if (request["action"] == "main") {
        const Value last = SaveLogic::getInstance()->getObject(lastScene);
        goTo(last["method"], last["pStage"]);
    } else if (request["action"] == "fightFin") {
        credit(parseJson(request["method"].view()));
        goTo("map", "");
    }
    const Value cs = later(request, envelope, sendFun);
    useTable("ditupeizhibiao", cs, [cs](const Value& map) { enter(map, cs); });
    return nullptr;
}

void GetCurrScript::enter(const Value& map, const Value& cs)
{
    const Value request = cs["o"];
    Text name = request["method"].text();
    if (map[name].isAbsent())
        name = start;
    const Value rows = map[name];
    const Value stage = Util::clone(rows.as<List>() ? rows[0] : rows); // The table is everybody's.
    const bool isFight = !stage["warid"].isAbsent();
    stage.set("isFight", isFight);
    stage.set("pStage", request["cs"].isAbsent() ? Value("") : request["cs"]);
    if (isFight)
        enterFight(stage, cs);
    else
        enterTown(name, stage, cs);
}

void GetCurrScript::enterFight(const Value& stage, const Value& cs)
{
    const Value request = cs["o"];
    stage.set("uiType", "4");
    if (request["action"] == "fight" && !request["cs"].text().trimmed().isEmpty())
        stage.set("warid", request["cs"]);
    const auto onWars = [=](const Value& wars) {
        serverAsseManager()->disposeLib(wars);
        const Value war = lastWith(wars.as<List>(), "warid", stage["warid"]);
        stage.set("arr", wars);
        for (const auto& [column, value] : *war.to<Ref<Map>>())
            stage.set(column, value);
        const Ref<Map> answer = record({ { "stage", stage } });
        if (!request["missionID"].isAbsent())
            answer->set("missionID", request["missionID"]);
        GetFightJsonLogic::getInstance()->start(answer, cs);
    };
    useTable(stage["id"].toText(), cs, onWars, "vmserver/zhanchangbiao");
}

void GetCurrScript::enterTown(const Text& name, const Value& stage, const Value& cs)
{
    const Ref<SaveLogic> store = SaveLogic::getInstance();
    const Ref<Map> last = store->getObject(lastScene).as<Map>() ? store->getObject(lastScene).to<Ref<Map>>() : record();
    last->set("method", name);
    last->set("pStage", stage["pStage"]);
    store->saveObject(lastScene, last);
    useTable("chengzhenNPC", cs, [=](const Value& people) {
        const Ref<List> present = list();
        if (const auto* all = people["Sheet1"][name].as<Map>())
            for (const auto& [person, row] : *all)
                if (!row["acon"].isAbsent() && row["acon"].looselyEquals(0))
                    present->add(row);
        const Ref<Map> answer = record({ { "stage", stage }, { "npc", present } });
        if (!cs["o"]["missionID"].isAbsent())
            answer->set("missionID", cs["o"]["missionID"]);
        // Fights may begin here: their table is there by then.
        useTable("guaiwuNPCbiao", cs, [=](const Value&) { VMServer::sendToClient(answer, cs); });
    });
}
