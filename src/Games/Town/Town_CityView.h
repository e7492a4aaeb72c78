// The picture of the town: its buildings, the people who walk its roads, and on the first visit the opening movie.

#pragma once

#include "Games/Town/CityRoads.h"
#include "Games/Town/Town_City_Role.h"
#include "Games/Town/Town_City_build.h"
#include "assets/atlas/SwfSprite.h"
#include "object/class.h"

#include <deque>
#include <set>

class AlertWindow;
class CMD108;
class MainManagerOne;
class MyMC;
class MyMouseEventGpu;
class MySoundManagerOne;
class MySourceManagerOne;
class MyViewBtnController;
class ViewClass_Town;

class Town_CityView final : public Sprite {
public:
    Town_CityView();
    ~Town_CityView() override;
    void construct(const Value& hub); // A ViewClass_Town, or a script in its place.
    void destroyF() { dispose(); }
    void dispose() override;

    void addRole(int key, const Value& info); // The person appears once the figure's library is there.

    bool busy = false; // True: nobody moves.
    Ref<SwfSprite> sprBack;
    Ref<MyViewBtnController> mbc;
    Ref<MySoundManagerOne> smo;

private:
    void newCityView();
    void readWayPoints();
    void showLocks(); // Buildings that are still closed say when they open.
    void showSelf();
    void netF(const Value& message);
    void loadNext();
    void loadOne();
    void enterF();

    void onStartAni();
    void onSkip();
    void onSkipped();
    void onStartAniEnd();

    Made<ViewClass_Town> Town;
    CityRoads m_roads;
    std::map<int, Point> Dic_po; // The way points by number.
    std::map<std::string, Ref<Town_City_build>> dicBuilds;
    std::map<int, Ref<Town_City_Role>> Dic_Roles; // The people by player; 0 is oneself.
    std::deque<Value> waiteNet; // The people whose figures are not loaded yet.
    std::set<int> dicHaveSource;
    bool isLoading = false;
    Ref<CMD108> C108;

    Ref<MyMC> m_movie;
    Ref<SwfSprite> m_skip;
    Ref<MyMouseEventGpu> m_skipTouch;
    bool isAlert = false;
    Ref<AlertWindow> m_question; // Whether to skip it.

    Ref<MySourceManagerOne> m_assets;
    Ref<MainManagerOne> m_frames;
};

template <>
Class& classOf<Town_CityView>();
