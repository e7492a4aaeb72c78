// The bag during a fight: the hero whose turn it is can drink a potion.

#pragma once

#include "Games/Fights/Fight_Role.h"
#include "Games/Models/views/InfoWindow.h"
#include "Games/Models/views/things/PackageModel.h"
#include "ui/GameWindow.h"

class Fight_View_Package final : public GameWindow {
public:
    void construct(Fight_Role* drinker, const Function& fun); // The callback gets whether he drank.

private:
    void onOpen() override;
    void onThing(int slot);
    void drink(const Ref<ItemModel>& potion);

    Ref<Fight_Role> m_role;
    Ref<PackageModel> m_bag;
    Ref<InfoWindow> m_details; // The window about a thing, which closes before the bag.
};

template <>
Class& classOf<Fight_View_Package>();
