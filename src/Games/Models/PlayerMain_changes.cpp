// How the player's state follows the server, change by change.

#include "Games/Models/ArmorModel.h"
#include "Games/Models/ItemModel.h"
#include "Games/Models/MaterialModel.h"
#include "Games/Models/PlayerMain.h"
#include "Games/Models/Server_Config.h"
#include "Games/Models/WeaponModel.h"
#include "Games/Models/records.h"
#include "StaticDatas/SData_EventNames.h"
#include "shell/MainManager.h"
#include "shell/SoundManagerMy.h"
#include "shell/Tool_ObjUtils.h"

static void tell(const Text& event, const Value& value = {})
{
    MainManager::getInstence()->MEM->dispatchF(event, value);
}

// Makes what is missing: a change may come before what it changes.
static Value& made(Value& field)
{
    if (field.isAbsent())
        field = dictionary();
    return field;
}

static Value made(const Value& holder, const char* name)
{
    if (holder[name].isAbsent())
        holder.set(name, dictionary());
    return holder[name];
}

static void replaceAll(const Value& target, const Value& changes)
{
    for (const auto& [key, value] : entriesOf(changes))
        target.set(key, value);
}

void PlayerMain::valueChanged(const Value& changes)
{
    static const std::map<std::string_view, void (PlayerMain::*)(const Value&)> partial = {
        { "修改背包", &PlayerMain::onChangePackageF },
        { "修改仓库", &PlayerMain::changeStorage },
        { "修改佣兵", &PlayerMain::onRoleChangeF },
        { "修改商品", &PlayerMain::changeGoods },
        { "修改任务", &PlayerMain::changeTasks },
        { "修改角色碎片", &PlayerMain::changeFragments },
        { "修改副本", &PlayerMain::changeMissions },
        { "修改成就", &PlayerMain::changeAchievements },
    };
    const Ref<Map> all = changes.as<Map>();
    for (const auto& [key, value] : entriesOf(changes)) {
        if (const auto change = partial.find(key.toText().view()); change != partial.end())
            (this->*change->second)(value);
        else
            onChangeValueDefault(key.toText(), value);
        if (all)
            all->remove(key);
    }
}

// Bag and storage change alike: `grown` tells of a new page, `changed` of a slot.
static void changeSlots(
    const PlayerMain& player, Value& slots, Value& info, const Value& changes, const Text& grown, const Text& changed)
{
    made(slots);
    if (const Value pages = changes["页数"]; !pages.isAbsent()) {
        made(info).set("页数", pages);
        changes.to<Ref<Map>>()->remove("页数");
        tell(grown);
    }
    for (const auto& [slot, thing] : entriesOf(changes)) {
        slots.set(slot, thing == "删除" ? Value(nullptr) : Value(player.getObjByInfo(thing)));
        tell(changed, slot.integer());
    }
}

void PlayerMain::onChangePackageF(const Value& changes)
{
    changeSlots(*this, Dic_背包, Info背包, changes, SData_EventNames::Package_Update, SData_EventNames::Package_Change);
}

void PlayerMain::changeStorage(const Value& changes)
{
    changeSlots(*this, Dic_仓库, Info仓库, changes, SData_EventNames::Storage_Update, SData_EventNames::Storage_Change);
}

void PlayerMain::onRoleChangeF(const Value& changes)
{
    made(Dic_Roles);
    const Ref<List> changed = list(), deleted = list();
    for (const auto& [key, info] : entriesOf(changes)) {
        const int id = key.integer();
        Ref<RoleModel> role = getRoleModelByNetID(id);
        if (info == "删除") {
            if (!role)
                continue;
            role->destroyF();
            Dic_Roles.to<Ref<Map>>()->remove(id);
            deleted->add(id);
            continue;
        }
        changed->add(id);
        if (role) {
            role->initRoleInfo(info);
            continue;
        }
        role = make<RoleModel>();
        role->initRoleInfo(info);
        Dic_Roles.set(id, role);
        made(Dic_RolesNewMention).set(id, true);
    }
    if (deleted->length() > 0)
        tell(SData_EventNames::Role_Delete, deleted);
    if (changed->length() > 0)
        tell(SData_EventNames::Role_Change, changed);
}

void PlayerMain::changeGoods(const Value& changes) { replaceAll(made(made(made(Dic_商城), "商店"), "商品"), changes); }

void PlayerMain::changeTasks(const Value& changes)
{
    if (Dic_任务.isAbsent())
        Dic_任务 = changes;
    else
        Tool_ObjUtils::onComboObject(Dic_任务.to<Ref<Map>>(), changes.to<Ref<Map>>());
    tell(changed("Dic_任务"));
}

void PlayerMain::changeFragments(const Value& changes)
{
    for (const auto& [kind, count] : entriesOf(changes))
        if (count == "删除")
            made(Dic_fragmentation).to<Ref<Map>>()->remove(kind);
        else
            made(Dic_fragmentation).set(kind, count);
    tell(changed("角色碎片"));
}

void PlayerMain::changeMissions(const Value& changes)
{
    replaceAll(made(Dic_Fuben), changes);
    tell(changed("Dic_Fuben"));
}

void PlayerMain::changeAchievements(const Value& changes) { replaceAll(made(Dic_achieve), changes); }

void PlayerMain::onChangeValueDefault(const Text& key, const Value& value)
{
    struct Rule {
        const char* name; // The name under which the value is kept and announced.
        Value (*take)(PlayerMain&, const Value&) = nullptr; // Does what else the value means, and gives what to keep.
    };
    static const std::map<std::string_view, Rule> rules = {
        { "uid", { "ID" } },
        { Server_Config::Columns_User_昵称, { "昵称" } },
        { Server_Config::Columns_User_性别, { "性别" } },
        { Server_Config::Columns_User_金币,
            { "金币",
                [](PlayerMain& player, const Value& gold) {
                    if (player.金币 != -1)
                        SoundManagerMy::getInstance()->playSound("jinbishiqu");
                    return gold;
                } } },
        { Server_Config::Columns_User_体力恢复剩余, { "Second_PyRecover" } },
        { Server_Config::Columns_User_编队, { "Dic_Formation" } },
        { Server_Config::Columns_User_商城, { "Dic_商城" } },
        { Server_Config::Columns_User_酒馆, { "Dic_酒馆" } },
        { Server_Config::Columns_User_每日, { "Dic_每日" } },
        { Server_Config::Columns_User_Flag, { "Dic_Flag" } },
        { Server_Config::Columns_User_任务, { "Dic_任务" } },
        { Server_Config::Columns_User_等级, { "Lv" } },
        { Server_Config::Columns_User_副本, { "Dic_Fuben" } },
        { Server_Config::Columns_User_Fragmentation, { "Dic_fragmentation" } },
        { Server_Config::Columns_User_Roles,
            { "Dic_Roles",
                [](PlayerMain&, const Value& infos) {
                    const Value roles = dictionary();
                    for (const auto& [id, info] : entriesOf(infos)) {
                        const Ref<RoleModel> role = make<RoleModel>();
                        role->initRoleInfo(info);
                        roles.set(id, role);
                    }
                    return roles;
                } } },
        { Server_Config::Columns_User_背包,
            { "Dic_背包",
                [](PlayerMain& player, const Value& info) { return player.takeThings(player.Info背包 = info); } } },
        { Server_Config::Columns_User_仓库,
            { "Dic_仓库",
                [](PlayerMain& player, const Value& info) { return player.takeThings(player.Info仓库 = info); } } },
        { "副本状态", { "副本状态", [](PlayerMain& player, const Value& run) { return player.lastFubenInfo = run; } } },
        { "新手指引进度",
            { "新手指引进度",
                [](PlayerMain& player, const Value& steps) {
                    player.guidePosition = steps;
                    if (made(player.guidePosition)["主线"].isAbsent())
                        player.guidePosition.set("主线", 1);
                    return player.guidePosition;
                } } },
        { "古神",
            { "古神",
                [](PlayerMain& player, const Value& gods) {
                    player.Dic_assis = gods;
                    player.chooseAssistant();
                    return gods;
                } } },
        { "当前古神",
            { "当前古神",
                [](PlayerMain& player, const Value& id) {
                    if (!player.Dic_assis.isAbsent()) {
                        player.Dic_assis.set("当前古神", id);
                        player.chooseAssistant();
                    }
                    return id;
                } } },
        { "编队人数上限",
            { "编队人数上限",
                [](PlayerMain& player, const Value& count) {
                    player.formationMaxNum = count.integer();
                    return count;
                } } },
        { "登录奖励", { "登录奖励", [](PlayerMain& player, const Value& gift) { return player.loginGift = gift; } } },
        { "成就", { "成就", [](PlayerMain& player, const Value& all) { return player.Dic_achieve = all; } } },
        { "新物品", { "新物品", [](PlayerMain& player, const Value& marks) { return player.Dic_newEquip = marks; } } },
        { "游客",
            { "游客",
                [](PlayerMain& player, const Value& isGuest) {
                    player.isGuest = static_cast<bool>(isGuest);
                    return isGuest;
                } } },
        { "手机",
            { "手机",
                [](PlayerMain& player, const Value& phone) {
                    player.phone = phone.text();
                    return phone;
                } } },
        { "活动", { "活动", [](PlayerMain& player, const Value& all) { return player.Dic_Acti = all; } } },
    };
    if (key == Server_Config::Columns_User_Roles && !Dic_Roles.isAbsent())
        return onRoleChangeF(value);

    // The content of these fields is made here, and never taken as it comes under their own names.
    static constexpr std::string_view ownFields[]
        = { "Dic_Roles", "Dic_RolesNewMention", "Dic_背包", "Dic_仓库", "nowAssis", "Dic_SD" };
    const auto rule = rules.find(key.view());
    const Text name = rule == rules.end() ? key : Text(rule->second.name);
    const Value kept = rule == rules.end() || !rule->second.take ? value : rule->second.take(*this, value);
    const Member* field = objectClass().find(name);
    if (field && field->set && (rule != rules.end() || std::ranges::find(ownFields, key.view()) == std::end(ownFields)))
        field->set(this, kept);
    else
        Dic_SD.set(name, kept);
    tell(changed(name));
}

Value PlayerMain::takeThings(const Value& info) const
{
    const Value slots = dictionary();
    for (const auto& [slot, thing] : entriesOf(info["详情"]))
        slots.set(slot, thing.isAbsent() ? Value(nullptr) : Value(getObjByInfo(thing)));
    if (const Ref<Map> rest = info.as<Map>())
        rest->remove("详情");
    return slots;
}

void PlayerMain::chooseAssistant()
{
    const Value id = Dic_assis["当前古神"];
    if (id.isAbsent() || id.number() <= 0) {
        destroy(nowAssis);
        return;
    }
    const Value info = Dic_assis["拥有古神"][id];
    if (info.isAbsent()) // The god's data is still to come.
        return;
    if (!nowAssis)
        nowAssis = make<AssistanceModel>();
    nowAssis->setData(info);
}

Ref<Object> PlayerMain::getObjByInfo(const Value& info) const
{
    const Value type = info["类型"], content = info["内容"];
    if (const Value id = content["netid"]; !id.isAbsent())
        content.set("id", id);
    const int id = content["id"].integer(), baseID = content["baseid"].integer(), count = content["数量"].integer();
    if (type == "道具")
        return make<ItemModel>(id, baseID, count);
    if (type == "素材")
        return make<MaterialModel>(id, baseID, count);
    Ref<EquipmentModel> piece;
    if (type == "武器")
        piece = make<WeaponModel>(id);
    else if (type == "防具")
        piece = make<ArmorModel>(id);
    else
        return nullptr;
    piece->setInfo(content);
    return piece;
}
