// The bag in a dungeon, beside the hero who wears, drinks and eats what is in it.

#pragma once

#include "Games/Models/views/heroes/InfoWindow_Role.h"
#include "Games/Models/views/things/PackageModel.h"
#include "ui/GameWindow.h"

class EquipCheckWindow;
class InfoWindow;

class Fuben_UI_PackageView final : public GameWindow {
public:
    Fuben_UI_PackageView();
    ~Fuben_UI_PackageView() override;
    void construct(
        const Function& fun, int index = 0); // `index`: of the hero in the party. The callback hears the end.
    void dispose() override;
    void changeToIndex(int index);

private:
    void onOpen() override;
    Ref<RoleModel> heroAt(int index) const; // Goes on at the other end beyond each end.
    void onButton(const Text& name) override; // The buttons of the hero's panel come here, too.
    void onTeam(const Ref<RoleModel>& hero);
    void onThing(int index);
    void close(); // Closes the details.

    void showEquipment(const Ref<Object>& piece);
    void onEquipment(const Text& button);
    void onIdentify(bool pays);
    void change(bool wears);
    void onChanged();

    void onUse(const Value& buttonOrCount);
    void use(const Value& count, const Value& shown); // `shown`: what the player saw, in case that it is gone by now.
    void revive();
    void onUsed();
    // Busy under the indicator, which the player's requests show themselves, until the reply.
    Function reply(const Function& onDone);

    std::vector<int> m_party; // The net ids of the heroes.
    int m_index = 0;
    Ref<RoleModel> m_hero;
    Ref<Object> m_piece; // The equipment whose details are open.
    Ref<InfoWindow_Role> m_panel;
    Ref<PackageModel> m_bag;
    Ref<InfoWindow> m_details;
    Ref<EquipCheckWindow> m_question;
};

template <>
Class& classOf<Fuben_UI_PackageView>();
