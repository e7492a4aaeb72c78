// Whether to revive a fallen hero, for food.

#pragma once

#include "Games/Models/RoleModel.h"
#include "ui/GameWindow.h"

class Fuben_UI_FuhuoWin final : public GameWindow {
public:
    void construct(const Function& fun, const Ref<RoleModel>& hero); // The callback hears whether he lives again.
    static int foodFor(double mostHp, double share, double hpOfOne); // The number of pieces of food that it takes.

private:
    void onOpen() override;
    void onButton(const Text& name) override;
    Text price() const;

    Ref<RoleModel> m_hero;
    Text m_price; // As the player sees it.
    bool m_isPlain = false; // True: a common dialog stands in for a missing layout. Nobody can press it twice.
};

template <>
Class& classOf<Fuben_UI_FuhuoWin>();
