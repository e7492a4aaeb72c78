// The controls above the dungeon's map: the direction pad, the party, the bag, and the way home.

#pragma once

#include "Games/Fuben/Windows/Fuben_UI_RoleList.h"
#include "Games/Fuben/Windows/Fuben_UI_TeamInfos.h"

class AssistanceModel;
class Direct4Controller;
class Fuben_SmallMap;
class Fuben_UI_PackageView;
class MyKeyboardManager;
class UserInfoModel;
class ViewClass_Fuben;

class Fuben_UI final : public GamePanel {
public:
    Fuben_UI();
    ~Fuben_UI() override;
    void construct(ViewClass_Fuben* screen);
    void dispose() override;

    void enterF(); // Once a frame.
    void busy(bool); // Lets go of the direction pad when the screen is busy.
    void setMKM(const Ref<MyKeyboardManager>& keyboard) const;
    void onShowRolesInfo() const;
    void onClickUIF(const Text& button) { onButton(button); }
    Value sums() const { return teamInfos ? Value(teamInfos->dicValue) : Value(); }
    bool hasWindow() const; // True: a window is over the map, which waits for it.
    Value positionOf(const Text& control) const; // The middle of "btn_背包" or "摇杆" on the screen; null for others.
    Point bagPosition() const; // The place on the screen where things fly to.
    Point goldPosition() const; // The place on the screen where gold flies to.

    Ref<Fuben_UI_RoleList> roleList;
    Ref<Fuben_UI_TeamInfos> teamInfos;
    Ref<Direct4Controller> directController;
    Ref<Fuben_UI_PackageView> vPackage; // The bag while it is open.

private:
    void onButton(const Text& name) override;
    void askForTown();
    void onTownAnswer(bool goes);
    void openBag(int hero);
    void onHero(int index);
    void onMall(bool isOpen);

    ViewClass_Fuben* m_screen = nullptr; // Owns this.
    Ref<UserInfoModel> infoPlayer;
    bool m_isMallOpen = false;
    Ref<Fuben_SmallMap> m_smallMap;
    Ref<AssistanceModel> m_god; // The god whose rage shows.
};

template <>
Class& classOf<Fuben_UI>();
