#include "Games/Models/PlayerMain.h"

#include "Games/Models/ArmorModel.h"
#include "Games/Models/ItemModel.h"
#include "Games/Models/MaterialModel.h"
#include "Games/Models/WeaponModel.h"
#include "Games/Models/figure_library.h"
#include "Games/Models/records.h"
#include "Games/Models/views/heroes/TezhiAni_food.h"
#include "StaticDatas/SData_Default.h"
#include "StaticDatas/SData_Strings.h"
#include "StaticDatas/tables.h"
#include "assets/MySourceManagerOne.h"
#include "net/CMD/commands.h"
#include "net/NetMessageModel.h"
#include "object/statics.h"
#include "shell/Config.h"
#include "shell/MainManager.h"
#include "shell/MainManagerOne.h"
#include "shell/Tool_Function.h"
#include "shell/Tool_ObjUtils.h"
#include "shell/warn.h"
#include "ui/MyView/LoadingSmall.h"
#include "ui/Tools/AlertWindow.h"

#include <map>

REFLECT(PlayerMain, Object, instance, getInstance, ID, Lv, 金币, 钻石, 头像, 性别, 体力, Second_PyRecover, isGuest,
    phone, Dic_Roles, Dic_RolesNewMention, Dic_Formation, formationMaxNum, Dic_背包, Info背包, Dic_仓库, Info仓库,
    Dic_newEquip, Dic_fragmentation, Dic_商城, Dic_每日, Dic_任务, Dic_Flag, Dic_酒馆, Dic_Fuben, Dic_Acti, loginGift,
    Dic_achieve, lastFubenInfo, guidePosition, Dic_assis, nowAssis, DicFPS, Dic_SD, valueChanged, onChangePackageF,
    onRoleChangeF, getObjByInfo, getWeaponByNetID, getArmorByNetID, getItemByNetID, getMatByNetID, getItemByBaseID,
    getItemsArrByBaseID, getItemNumByBaseID, getRoleModelByNetID, getPlayerMainRole, getValue, onWantEquipF,
    onWantRemoveF, onWantCheckEquip, onChangeNewEquip, on手动修改F, on改变Dic_每日, on发送当前界面, addFightRoleSource,
    getStaticMSO, DicRoleSource, onErrorF);

Ref<PlayerMain> PlayerMain::instance;
Value PlayerMain::DicRoleSource;
static Ref<MySourceManagerOne> figures; // The libraries of DicRoleSource.
static const Statics statics(Lifetime::Restart, [] {
    if (PlayerMain::instance)
        PlayerMain::instance->destroyF();
});
static const Statics figureStatics(Lifetime::Restart, PlayerMain::DicRoleSource, figures);

PlayerMain::PlayerMain() = default;
PlayerMain::~PlayerMain() = default;

Ref<PlayerMain> PlayerMain::getInstance()
{
    if (!instance)
        instance = make<PlayerMain>();
    return instance;
}

void PlayerMain::construct()
{
    NetMessageModel::getInstance()->initF(bind<&PlayerMain::onNetMessageF>(this));
    m_frames = make<MainManagerOne>();
    m_frames->addEnterSecondFun(bind<&PlayerMain::onSecond>(this));
}

void PlayerMain::destroyF()
{
    const Ref<PlayerMain> kept(this);
    if (instance == this)
        instance = nullptr;
    releaseFigures();
    if (const Ref<NetMessageModel> connection = NetMessageModel::instance)
        connection->destroyF();
    destroy(m_frames);
    retire();
}

void PlayerMain::onNetMessageF(const Value& message)
{
    const Value type = message["type"], value = message["value"];
    if (type == "改变属性") {
        valueChanged(value);
    } else if (type == "弹窗") {
        Tool_Function::onNewClass_NoVer("MyNetAlertWindow", list({ value }));
    } else if (type == "特质弹窗") {
        const Ref<RoleModel> role = getRoleModelByNetID(value["角色"].integer());
        if (role)
            TezhiAni_food::onShowOne(
                record({ { "type", value["类型"] }, { "value", value["名字"] }, { "role", role } }));
    }
}

// Look-ups

template <class Thing>
std::vector<Ref<Thing>> PlayerMain::thingsInBag(int Thing::*id, int wanted) const
{
    std::vector<Ref<Thing>> found;
    for (const Map::Pair& slot : entriesOf(Dic_背包))
        if (auto* thing = slot.value.as<Thing>(); thing && thing->*id == wanted)
            found.push_back(thing);
    return found;
}

template <class Thing>
Ref<Thing> PlayerMain::findInBag(int Thing::*id, int wanted) const
{
    const std::vector<Ref<Thing>> found = thingsInBag(id, wanted);
    return found.empty() ? nullptr : found.front();
}

Ref<WeaponModel> PlayerMain::getWeaponByNetID(int id) const { return findInBag<WeaponModel>(&WeaponModel::NetID, id); }
Ref<ArmorModel> PlayerMain::getArmorByNetID(int id) const { return findInBag<ArmorModel>(&ArmorModel::NetID, id); }
Ref<ItemModel> PlayerMain::getItemByNetID(int id) const { return findInBag(&ItemModel::NetID, id); }
Ref<MaterialModel> PlayerMain::getMatByNetID(int id) const { return findInBag(&MaterialModel::NetID, id); }
Ref<ItemModel> PlayerMain::getItemByBaseID(int id) const { return findInBag(&ItemModel::baseID, id); }

Ref<List> PlayerMain::getItemsArrByBaseID(int id) const
{
    if (Dic_背包.isAbsent())
        return nullptr;
    const Ref<List> items = list();
    for (const Ref<ItemModel>& item : thingsInBag(&ItemModel::baseID, id))
        items->add(item);
    return items;
}

int PlayerMain::getItemNumByBaseID(int id) const
{
    int count = 0;
    for (const Ref<ItemModel>& item : thingsInBag(&ItemModel::baseID, id))
        count += item->Num;
    return count;
}

std::vector<Ref<RoleModel>> PlayerMain::roles() const
{
    std::vector<Ref<RoleModel>> all;
    for (const auto& [id, role] : entriesOf(Dic_Roles))
        all.push_back(role.as<RoleModel>());
    return all;
}

Ref<RoleModel> PlayerMain::getRoleModelByNetID(int id) const { return Dic_Roles[id].as<RoleModel>(); }

Ref<RoleModel> PlayerMain::getPlayerMainRole() const
{
    for (const Ref<RoleModel>& role : roles())
        if (role->isMainRole)
            return role;
    return nullptr;
}

Value PlayerMain::getValue(const Text& name, const Value&)
{
    const Member* field = objectClass().find(name);
    return field && field->get ? field->get(this) : Dic_SD[name];
}

// Requests

void PlayerMain::askForPiece(
    const char* operation, const Value& role, const Value& piece, const Function& listener) const
{
    const Ref<CMD103> request = make<CMD103>();
    request->writeValue_Dic("操作", operation);
    request->writeValue_Dic("类型", piece.as<WeaponModel>() ? "武器" : "防具");
    if (!role.isAbsent())
        request->writeValue_Dic("rid", role);
    request->writeValue_Dic("eid", piece["NetID"]);
    request->funAddListener(listener, true);
    LoadingSmall::showF();
    request->sendF();
}

void PlayerMain::onWantEquipF(int role, const Value& piece, const Function& listener)
{
    askForPiece("穿上", role, piece, listener);
}

void PlayerMain::onWantRemoveF(int role, const Value& piece, const Function& listener)
{
    askForPiece("脱下", role, piece, listener);
}

void PlayerMain::onWantCheckEquip(const Value& piece, const Function& listener)
{
    askForPiece("辨识", {}, piece, listener);
}

void PlayerMain::onChangeNewEquip()
{
    const Ref<CMD130> request = make<CMD130>();
    request->writeValue_Dic("操作", "修改状态");
    request->writeValue_Dic("状态", Dic_newEquip);
    request->sendF(false);
}

static void hearOnce(const Text& name, const Function& listener)
{
    if (listener)
        MainManager::getInstence()->MEM->addListenF(PlayerMain::changed(name), listener, {}, true);
}

void PlayerMain::on手动修改F(const Text& name, const Value& value, const Function& listener)
{
    hearOnce(name, listener);
    NetMessageModel::getInstance()->on手动修改F(name, value);
}

void PlayerMain::on改变Dic_每日(const Text& name, const Value& value, const Function& listener)
{
    if (const Value old = Dic_每日[name]; name && !Dic_每日.isAbsent()) {
        const bool isReached = value.isNumber() && old.isNumber() && old.number() >= value.number();
        if (isReached || Tool_ObjUtils::isEqual(old, value)) {
            if (listener)
                listener();
            return;
        }
    }
    if (Dic_每日.isAbsent())
        Dic_每日 = dictionary();
    if (name)
        Dic_每日.set(name, value);
    hearOnce("Dic_每日", listener);
    NetMessageModel::getInstance()->on改变Dic_每日(name, value);
}

void PlayerMain::on发送当前界面(const Text& name)
{
    if (SData_Default::getInstance()->Dic["上传界面"] != false)
        NetMessageModel::getInstance()->on发送当前界面(name);
}

// Figures

Ref<MySourceManagerOne> PlayerMain::getStaticMSO()
{
    if (!figures)
        figures = make<MySourceManagerOne>();
    return figures;
}

void PlayerMain::addFightRoleSource(int baseID, const Function& callback)
{
    if (DicRoleSource.isAbsent())
        DicRoleSource = dictionary();
    if (DicRoleSource[baseID]) {
        if (callback)
            callback();
        return;
    }
    DicRoleSource.set(baseID, true);
    getStaticMSO()->addSource(list({ figureSource(baseID) }), callback);
}

void PlayerMain::releaseFigures()
{
    DicRoleSource = nullptr;
    if (const Ref<MySourceManagerOne> former = std::exchange(figures, nullptr))
        former->destroyF();
}

void PlayerMain::onErrorF(const Text& info)
{
    warn({ "报错：" + info });
    MainManager::getInstence()->clearF();
    AlertWindow::showF(SData_Strings::Alert_意外错误, record({ { "title", SData_Strings::Alert_意外错误Title } }),
        bind<Config, &Config::onCloseProgram>());
}
