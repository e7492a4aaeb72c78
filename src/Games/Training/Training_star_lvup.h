// What a new star has brought: better values, and the choice between two traits.

#pragma once

#include "Games/Models/RoleModel.h"
#include "ui/GameWindow.h"

class training_starup_Tezhi;

class Training_star_lvup final : public GameWindow {
public:
    Training_star_lvup();
    ~Training_star_lvup() override;
    void construct(const Function& fun, int star, const Value& traits, const Value& values, const Ref<RoleModel>& hero);

private:
    void onOpen() override;
    void onButton(const Text& name) override;
    void askToLeave(const char* question);

    int m_star = 0; // The stars before this one.
    Value m_values; // The hero's values before it.
    Value m_traits;
    Ref<RoleModel> m_hero;
    Ref<training_starup_Tezhi> m_choice;
};

class training_starup_Tezhi final : public GamePanel {
public:
    void construct(const Ref<SwfSprite>& panel, const Value& traits);
    Value NowTID() const; // -1 when none is chosen.

    Value Arr_id;

private:
    void join(GamePanel*) override { } // A frozen choice stays so when the window is no longer busy.
    void onButton(const Text& name) override;
};

template <>
Class& classOf<Training_star_lvup>();
template <>
Class& classOf<training_starup_Tezhi>();
