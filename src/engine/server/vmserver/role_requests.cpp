#include "engine/server/vmserver/role_requests.h"

#include "engine/base/SaveLogic.h"
#include "engine/server/records.h"
#include "engine/server/vmserver/GetRoleInfo.h"
#include "engine/server/vmserver/VMServer.h"
#include "object/random.h"

REFLECT(RegisterRole, RequestHandler, getInstance);
REFLECT(GetRoleList, RequestHandler, getInstance);
REFLECT(GetItem, RequestHandler, getInstance);
REFLECT(GetEquip, RequestHandler, getInstance);
REFLECT(GetMapUserSave, RequestHandler, getInstance);
REFLECT(SetEquip, RequestHandler, getInstance);
REFLECT(BuyItem, RequestHandler, getInstance);
REFLECT(BuyEquip, RequestHandler, getInstance);
REFLECT(Sell, RequestHandler, getInstance);
REFLECT(UpdateSkill, RequestHandler, getInstance);
REFLECT(ModifyGold, RequestHandler, getInstance);
REFLECT(ModifyDiamond, RequestHandler, getInstance);
REFLECT(ModifyRole, RequestHandler, getInstance);
REFLECT(FightFin, RequestHandler, getInstance);

static GetRoleInfo& store() { return *GetRoleInfo::getInstance(); }

// Reading

Value RegisterRole::parse(const Value& request, const Value& envelope, const Function& sendFun)
{
    // His experience begins at 0. Without it, the 100 that the first level takes would count as his.
    const Ref<Map> role = record({ { "id", Random::below(1000) }, { "tpoint", 5000 }, { "spoint", 2500 },
        { "roleId", 1 }, { "level", 1 }, { "curExp", 0 }, { "exp", 100 }, { "roleName", request["roleName"] },
        { "job", request["job"] }, { "gold", 0 }, { "curPower", 100 }, { "power", 100 }, { "diamond", 0 },
        { "skillPoint", 0 }, { "model", "" }, { "atk", 0 }, { "def", 0 }, { "hp", 0 },
        { "equip", record({ { "weapon", 1001 } }) }, { "skill", record() }, { "totalExp", 0 } });
    SaveLogic::getInstance()->saveObject("roleInfo", role);
    VMServer::sendToClient(role, later(request, envelope, sendFun));
    return nullptr;
}

Value GetRoleList::parse(const Value& request, const Value& envelope, const Function& sendFun)
{
    if (const Ref<Map> role = store().getRoleInfo()) {
        VMServer::sendToClient(list({ role }), later(request, envelope, sendFun));
        return nullptr;
    }
    return resultWith(request, list());
}

Value GetItem::parse(const Value& request, const Value&, const Function&)
{
    return resultWith(request, store().getProp());
}

Value GetEquip::parse(const Value& request, const Value&, const Function&)
{
    return resultWith(request, store().getEquip());
}

Value GetMapUserSave::parse(const Value& request, const Value&, const Function&)
{
    return resultWith(request, store().getFights());
}

// Changes

Value RoleChange::parse(const Value& request, const Value&, const Function&)
{
    const Ref<Map> answer = result(request);
    return store().getRoleInfo() && apply(request, answer) ? answer : refusal(request);
}

bool SetEquip::apply(const Value& request, const Ref<Map>&) const
{
    store().wear(request["position"], request["reId"]);
    return true;
}

// A negative price would pay the buyer.
static bool pay(const Value& request)
{
    const Value& role = request["roleId"];
    const int gold = amountOf(request["gold"]), diamond = amountOf(request["diamond"]);
    if (!request["gold"].isAbsent())
        return gold >= 0 && store().modifyMoney(role, -gold);
    return diamond >= 0 && store().modifyDiamond(role, -diamond);
}

static bool isPaid(const Value& request) { return !request["gold"].isAbsent() || !request["diamond"].isAbsent(); }

bool BuyItem::apply(const Value& request, const Ref<Map>&) const
{
    if (!isPaid(request))
        return true; // And gets nothing.
    if (amountOf(request["num"]) < 0 || !pay(request))
        return false;
    store().addDaoju(request["roleId"], request["itemId"], request["num"]);
    return true;
}

bool BuyEquip::apply(const Value& request, const Ref<Map>& answer) const
{
    if (!isPaid(request))
        return true;
    if (!pay(request))
        return false;
    answer->set("reId", store().addEquip(request["roleId"], request["equipId"], request["info"]));
    return true;
}

bool Sell::apply(const Value& request, const Ref<Map>&) const
{
    const Value role = request["roleId"];
    if (!request["reId"].isAbsent()) {
        if (!store().sellEquip(role, request["reId"]))
            return false;
    } else if (request["itemId"].isAbsent()) {
        return true;
    } else if (amountOf(request["num"]) < 0 || !store().sellDaoju(role, request["itemId"], request["num"])) {
        return false;
    }
    store().modifyMoney(role, request["gold"]);
    return true;
}

bool UpdateSkill::apply(const Value& request, const Ref<Map>&) const
{
    if (!store().modifySkillPoint(request["roleId"], request["skillPoint"]))
        return false;
    store().updateSkill(request["roleId"], request["data"]);
    return true;
}

bool ModifyGold::apply(const Value& request, const Ref<Map>&) const
{
    return store().modifyMoney(request["roleId"], (request["data"].isAbsent() ? request : request["data"])["gold"]);
}

bool ModifyDiamond::apply(const Value& request, const Ref<Map>&) const
{
    return store().modifyDiamond(
        request["roleId"], (request["data"].isAbsent() ? request : request["data"])["diamond"]);
}

bool ModifyRole::apply(const Value& request, const Ref<Map>&) const
{
    const Value role = request["roleId"], data = request["data"];
    const auto changes = [&](const char* key) { return !data[key].isAbsent(); };
    if (changes("gold"))
        return store().modifyMoney(role, data["gold"]);
    if (changes("diamond"))
        return store().modifyDiamond(role, data["diamond"]);
    if (changes("skillPoint"))
        return store().modifySkillPoint(role, data["skillPoint"]);
    if (changes("roleName"))
        store().modifyRoleName(role, data["roleName"]);
    else if (changes("exp"))
        store().addExp(role, data["exp"]);
    else if (changes("reputation"))
        store().modifyReputation(role, data["reputation"]);
    else
        return false;
    return true;
}

bool FightFin::apply(const Value& request, const Ref<Map>&) const
{
    const Value role = request["roleId"];
    store().addFight(request["sceneid"], static_cast<bool>(request["isWin"]));
    store().addExp(role, request["exp"]);
    store().modifyMoney(role, request["money"]);
    store().addProp(role, request["propArr"]);
    return true;
}
