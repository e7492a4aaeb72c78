#include "engine/server/vmserver/GetRoleInfo.h"

#include "device/device.h"
#include "engine/base/SaveLogic.h"
#include "engine/server/records.h"
#include "object/random.h"

#include <cmath>

REFLECT(GetRoleInfo, RequestHandler, getInstance, getRoleInfo, getProp, getEquip, addExp, modifyMoney, modifyDiamond,
    modifySkillPoint, updateSkill, modifyRoleName, modifyReputation, addEquip, addDaoju, addProp, sellEquip, sellDaoju,
    wear, getFights, addFight);

static Value stored(const char* key) { return SaveLogic::getInstance()->getObject(key); }
static void keep(const char* key, const Value& value) { SaveLogic::getInstance()->saveObject(key, value); }

Value GetRoleInfo::parse(const Value& request, const Value&, const Function&)
{
    return resultWith(request, getRoleInfo());
}

// The role

Ref<Map> GetRoleInfo::getRoleInfo(const Value&) const { return stored("roleInfo").as<Map>(); }

void GetRoleInfo::put(const char* key, const Value& value)
{
    const Ref<Map> role = getRoleInfo();
    role->set(key, value);
    keep("roleInfo", role);
}

bool GetRoleInfo::modify(const char* kind, const Value& num)
{
    const int held = amountOf(getRoleInfo()->get(kind)), change = amountOf(num);
    if (change < 0 && held < -static_cast<double>(change))
        return false;
    put(kind, sumOf(held, change));
    return true;
}

void GetRoleInfo::addExp(const Value&, const Value& exp)
{
    put("totalExp", std::max(0, sumOf(amountOf(getRoleInfo()->get("totalExp")), amountOf(exp))));
}

void GetRoleInfo::modifyReputation(const Value&, const Value& num) { put("reputation", amountOf(num)); }

// Equipment and things. Numbers and texts name the same: "1" is 1.

Ref<List> GetRoleInfo::getProp(const Value&) const { return stored("prop").as<List>(); }
Ref<List> GetRoleInfo::getEquip(const Value&) const { return stored("equip").as<List>(); }

Text GetRoleInfo::addEquip(const Value&, const Value& equipId, const Value& info)
{
    const Ref<List> all = getEquip() ? getEquip() : list();
    Text id;
    do
        id = Value(std::floor(Device::current().now())).toText() + "_" + Value(Random::below(10000)).toText();
    while (!lastWith(all, "id", id).isAbsent());
    all->add(record({ { "id", id }, { "equipId", equipId }, { "info", info } }));
    keep("equip", all);
    return id;
}

void GetRoleInfo::addDaoju(const Value&, const Value& itemId, const Value& num)
{
    const Ref<List> all = getProp() ? getProp() : list();
    addThing(all, itemId, amountOf(num));
    keep("prop", all);
}

void GetRoleInfo::addProp(const Value& roleId, const Value& given)
{
    const auto* all = given.as<List>();
    for (int index = all ? all->length() : 0; index-- > 0;) {
        const Value one = all->at(index);
        if (one["num"].isAbsent())
            addEquip(roleId, one["id"], one["info"]);
        else
            addDaoju(roleId, one["id"], one["num"]);
    }
}

bool GetRoleInfo::sellEquip(const Value&, const Value& reId)
{
    const Ref<List> all = getEquip();
    const Value piece = lastWith(all, "id", reId);
    if (piece.isAbsent())
        return false;
    all->remove(piece);
    keep("equip", all);
    return true;
}

bool GetRoleInfo::sellDaoju(const Value&, const Value& itemId, const Value& num)
{
    const Ref<List> all = getProp();
    const Value held = lastWith(all, "itemId", itemId);
    const int left = held.isAbsent() ? -1 : sumOf(amountOf(held["num"]), -amountOf(num));
    if (left < 0)
        return false;
    held.set("num", left);
    if (left == 0)
        all->remove(held);
    keep("prop", all);
    return true;
}

void GetRoleInfo::wear(const Value& position, const Value& reId)
{
    const Ref<List> all = getEquip();
    if (!all)
        return;
    for (const Value& piece : all->items)
        if (!reId.isAbsent() && piece["id"].looselyEquals(reId))
            piece.set("position", position);
        else if (piece["position"].looselyEquals(position))
            piece.as<Map>()->remove("position");
    keep("equip", all);
}

// Fights

Ref<Map> GetRoleInfo::getFights() const
{
    const Ref<Map> fights = stored("vmserver_map").as<Map>();
    return fights ? fights : record();
}

void GetRoleInfo::addFight(const Value& sceneid, bool isWin)
{
    const Ref<Map> fights = getFights();
    countFight(fights, sceneid, isWin);
    keep("vmserver_map", fights);
}
