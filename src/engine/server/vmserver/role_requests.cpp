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

static GetRoleInfo& roleStore() { return *GetRoleInfo::getInstance(); }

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
    if (const Ref<Map> role = roleStore().getRoleInfo()) {
        VMServer::sendToClient(list({ role }), later(request, envelope, sendFun));
        return nullptr;
    }
    return resultWith(request, list());
}

Value GetItem::parse(const Value& request, const Value&, const Function&)
{
    return resultWith(request, roleStore().getProp());
}

Value GetEquip::parse(const Value& request, const Value&, const Function&)
{
    return resultWith(request, roleStore().getEquip());
}

Value GetMapUserSave::parse(const Value& request, const Value&, const Function&)
{
    return resultWith(request, roleStore().getFights());
}

// Changes

Value RoleChange::parse(const Value& request, const Value&, const Function&)
{
    const Ref<Map> answer = result(request);
    return roleStore().getRoleInfo() && apply(request, answer) ? answer : refusal(request);
}

bool SetEquip::apply(const Value& request, const Ref<Map>&) const
{
    roleStore().wear(request["position"], request["reId"]);
    return true;
}

// A negative price would pay the buyer.
static bool pay(const Value& request)
{
    const Value& role = request["roleId"];
    const int gold = amountOf(request["gold"]), diamond = amountOf(request["diamond"]);
    if (!request["gold"].isAbsent())
        return gold >= 0 && roleStore().modifyMoney(role, -gold);
    return diamond >= 0 && roleStore().modifyDiamond(role, -diamond);
}

static bool isPaid(const Value& request) { return !request["gold"].isAbsent() || !request["diamond"].isAbsent(); }

bool BuyItem::apply(const Value& request, const Ref<Map>&) const
{
    if (!isPaid(request))
        return true; // And gets nothing.
    if (amountOf(request["num"]) < 0 || !pay(request))
        return false;
    roleStore().addDaoju(request["roleId"], request["itemId"], request["num"]);
    return true;
}

bool BuyEquip::apply(const Value& request, const Ref<Map>& answer) const
{
    if (!isPaid(request))
        return true;
    if (!pay(request))
        return false;
    answer->set("reId", roleStore().addEquip(request["roleId"], request["equipId"], request["info"]));
    return true;
}

bool Sell::apply(const Value& request, const Ref<Map>&) const
{
    const Value role = request["roleId"];
    if (!request["reId"].isAbsent()) {
        if (!roleStore().sellEquip(role, request["reId"]))
            return false;
    } else if (request["itemId"].isAbsent()) {
        return true;
    } else if (amountOf(request["num"]) < 0 || !roleStore().sellDaoju(role, request["itemId"], request["num"])) {
        return false;
    }
    roleStore().modifyMoney(role, request["gold"]);
    return true;
}

bool UpdateSkill::apply(const Value& request, const Ref<Map>&) const
{
    if (!roleStore().modifySkillPoint(request["roleId"], request["skillPoint"]))
        return false;
    roleStore().updateSkill(request["roleId"], request["data"]);
    return true;
}

bool ModifyGold::apply(const Value& request, const Ref<Map>&) const
{
    return roleStore().modifyMoney(request["roleId"], (request["data"].isAbsent() ? request : request["data"])["gold"]);
}

bool ModifyDiamond::apply(const Value& request, const Ref<Map>&) const
{
    return roleStore().modifyDiamond(
        request["roleId"], (request["data"].isAbsent() ? request : request["data"])["diamond"]);
}

bool ModifyRole::apply(const Value& request, const Ref<Map>&) const
{
    const Value role = request["roleId"], data = request["data"];
    const auto changes = [&](const char* key) { return !data[key].isAbsent(); };
    if (changes("gold"))
        return roleStore().modifyMoney(role, data["gold"]);
    if (changes("diamond"))
        return roleStore().modifyDiamond(role, data["diamond"]);
    if (changes("skillPoint"))
        return roleStore().modifySkillPoint(role, data["skillPoint"]);
    if (changes("roleName"))
        roleStore().modifyRoleName(role, data["roleName"]);
    else if (changes("exp"))
        roleStore().addExp(role, data["exp"]);
    else if (changes("reputation"))
        roleStore().modifyReputation(role, data["reputation"]);
    else
        return false;
    return true;
}

bool FightFin::apply(const Value& request, const Ref<Map>&) const
{
    const Value role = request["roleId"];
    roleStore().addFight(request["sceneid"], static_cast<bool>(request["isWin"]));
    roleStore().addExp(role, request["exp"]);
    roleStore().modifyMoney(role, request["money"]);
    roleStore().addProp(role, request["propArr"]);
    return true;
}
