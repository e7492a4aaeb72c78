// All that the server has told about the player. Only the server changes it, and the hub hears of each change:
// changed() names the event for a value, SData_EventNames those for a slot of the bag and for heroes.
//
//     const Ref<PlayerMain> player = PlayerMain::getInstance();
//     if (player->Dic_Fuben[mission]["通关"]) ...
//     for (const Ref<RoleModel>& hero : player->roles()) ...
//
// Records are null until they come; what is not there reads as nothing.
//
// The class has two source files: PlayerMain_changes.cpp holds how it follows the server.

#pragma once

#include "Games/Models/AssistanceModel.h"
#include "Games/Models/RoleModel.h"

class ArmorModel;
class ItemModel;
class MainManagerOne;
class MaterialModel;
class MySourceManagerOne;
class WeaponModel;

class PlayerMain final : public Object {
public:
    static Ref<PlayerMain> instance;
    static Ref<PlayerMain> getInstance();
    PlayerMain();
    ~PlayerMain() override;
    void construct();
    void destroyF();

    int ID = -1; // The player's id, above 0 once he has logged in.
    int Lv = 0; // How far the player has explored the world.
    std::int64_t 金币 = -1; // -1 until the first amount comes.
    std::int64_t 钻石 = 0;
    int 头像 = 0;
    Text 性别;
    int 体力 = 0;
    int Second_PyRecover = 0; // Seconds until the next point of 体力.
    bool isGuest = false;
    Text phone;

    Value Dic_Roles = nullptr; // RoleModel by net id.
    Value Dic_RolesNewMention = nullptr; // Net ids of heroes who came since the list of heroes was last closed.
    Value Dic_Formation = nullptr; // Records {"佣兵": net id} by team and seat.
    int formationMaxNum = 1;
    Value Dic_背包 = nullptr; // ItemModel, WeaponModel, ArmorModel, MaterialModel or null by slot, from 1 on.
    Value Info背包 = nullptr; // "页数", "容量" of a page
    Value Dic_仓库 = nullptr;
    Value Info仓库 = nullptr;
    Value Dic_newEquip = nullptr; // "武器", "防具", "道具": lists of net ids that the player has not looked at.
    Value Dic_fragmentation = nullptr; // The number of fragments by hero kind.

    Value Dic_商城 = nullptr; // "商店", "商城", "首充"
    Value Dic_每日 = nullptr;
    Value Dic_任务 = nullptr; // A record for each task.
    Value Dic_Flag = nullptr;
    Value Dic_酒馆 = nullptr; // "免费时间", "总招募券", "总招募券2"
    Value Dic_Fuben = nullptr; // A record for each mission.
    Value Dic_Acti = nullptr; // "月卡", "礼包", "签到", "连续充值"
    Value loginGift = nullptr;
    Value Dic_achieve = nullptr; // "进度", "已领取" by type
    Value lastFubenInfo = nullptr; // The dungeon that the player has not finished.
    Value guidePosition = record({ { "主线", 1 } }); // The step that each tutorial has reached.

    Value Dic_assis = nullptr; // "当前古神", "拥有古神" by id
    Ref<AssistanceModel> nowAssis;

    Value DicFPS = record(); // How a fight plays its animations, by the number of fighters.
    Value Dic_SD = record(); // What has no field of its own, and "副本地图": maps that screens share.

    // The hub's event after a change of a value: changed("金币").
    static Text changed(const Text& name) { return "玩家" + name + "改变"; }

    // What the server changes. Applying a change empties it.
    void valueChanged(const Value& changes);
    void onChangePackageF(const Value& changes);
    void onRoleChangeF(const Value& changes);
    Ref<Object> getObjByInfo(const Value& info) const; // `info`: {"类型", "内容"}. Null for an unknown type.

    // Look-ups in the bag and among the heroes. Null for what is not there.
    Ref<WeaponModel> getWeaponByNetID(int id) const;
    Ref<ArmorModel> getArmorByNetID(int id) const;
    Ref<ItemModel> getItemByNetID(int id) const;
    Ref<MaterialModel> getMatByNetID(int id) const;
    Ref<ItemModel> getItemByBaseID(int id) const; // The first of several stacks.
    Ref<List> getItemsArrByBaseID(int id) const; // Null before the bag came.
    int getItemNumByBaseID(int id) const; // The number in all stacks.
    std::vector<Ref<RoleModel>> roles() const; // All heroes, in the server's order.
    Ref<RoleModel> getRoleModelByNetID(int id) const;
    Ref<RoleModel> getPlayerMainRole() const;
    Value getValue(const Text& name, const Value& = {}); // A field, else from Dic_SD.

    // Requests. The listener gets the reply; what it changed has come before. The busy indicator shows meanwhile, and
    // the listener removes it.
    void onWantEquipF(int role, const Value& piece, const Function& listener);
    void onWantRemoveF(int role, const Value& piece, const Function& listener);
    void onWantCheckEquip(const Value& piece, const Function& listener);
    void onChangeNewEquip(); // Sends Dic_newEquip.
    // The listener is called once the value has changed.
    void on手动修改F(const Text& name, const Value& value, const Function& listener = nullptr);
    void on改变Dic_每日(const Text& name = nullptr, const Value& value = {}, const Function& listener = nullptr);
    void on发送当前界面(const Text& name);

    // The libraries of heroes' figures, which stay loaded. The callback comes at once for one that was asked for
    // before.
    static void addFightRoleSource(int baseID, const Function& callback);
    static Ref<MySourceManagerOne> getStaticMSO();
    static Value DicRoleSource; // True for each hero kind that was asked for.

    void onErrorF(const Text& info); // Stops the game, which can't go on.

private:
    void onNetMessageF(const Value& message);
    void onSecond() { --Second_PyRecover; }

    void onChangeValueDefault(const Text& key, const Value& value);
    void changeStorage(const Value& changes);
    void changeGoods(const Value& changes);
    void changeTasks(const Value& changes);
    void changeFragments(const Value& changes);
    void changeMissions(const Value& changes);
    void changeAchievements(const Value& changes);
    Value takeThings(const Value& info) const;
    void chooseAssistant();
    static void releaseFigures();

    template <class Thing>
    std::vector<Ref<Thing>> thingsInBag(int Thing::*id, int wanted) const;
    template <class Thing>
    Ref<Thing> findInBag(int Thing::*id, int wanted) const;
    void askForPiece(const char* operation, const Value& role, const Value& piece, const Function& listener) const;

    Ref<MainManagerOne> m_frames;
};

template <>
Class& classOf<PlayerMain>();
