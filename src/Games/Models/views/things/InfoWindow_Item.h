// The details of an item, a material or goods.

#pragma once

#include "Games/Models/views/InfoWindow.h"

class RoleModel;

class InfoWindow_Item final : public InfoWindow {
public:
    enum Offer { Use, Nothing }; // The button that it has.
    // Some things can be used as often as the hero takes them: the callback gets that number.
    void construct(const Value& thing, const Function& fun, int offer, const Ref<RoleModel>& hero = nullptr);

private:
    void onOpen() override;
    void offerAll(const Text& symbol);
    void onCount(const Value& reply);

    bool m_isForUse = false;
    Ref<RoleModel> m_hero;
    Ref<MyViewAllCompsController> m_all;
    int multiNum = 1;
};

template <>
Class& classOf<InfoWindow_Item>();
