// The tavern, where heroes are recruited: one or ten at a time, from two pools, for tickets or now and then for free.

#pragma once

#include "ui/GameWindow.h"

class MySourceManagerOne;
class Tavern_Draw;
class UserInfoModel;

class ViewClass_Tavern final : public GameWindow {
public:
    ViewClass_Tavern();
    ~ViewClass_Tavern() override;
    void construct(const Function& fun = nullptr); // Without `fun` the way back leads into the town.
    void dispose() override;

    Ref<UserInfoModel> infoPlayer;

private:
    void onOpen() override;
    Ref<Tavern_Draw> addPool(const char* child, const char* pool);

    void recruit(const Ref<Tavern_Draw>& pool, int count);
    void onRecruited(const Value& reply);
    void onHeadsLoaded();
    void reveal();
    void onRevealed(int more);

    Ref<Tavern_Draw> m_basic, m_advanced;
    Ref<Tavern_Draw> m_pool; // The pool of the recruit that is on its way.
    int m_count = 0;
    Value m_heroes; // The recruits' ids; null until the reply is there.
    Ref<MySourceManagerOne> m_heads; // The pictures of heads, from the first recruit on.
    bool m_hasHeads = false;
};

template <>
Class& classOf<ViewClass_Tavern>();
