// The traits of a hero, each in a slot of the hospital.

#pragma once

#include "Games/Models/RoleModel.h"
#include "ui/GamePanel.h"

class HeadIconBigMainModel;
class hospital_traitOne;

class hospital_roleWin final : public GamePanel {
public:
    hospital_roleWin();
    ~hospital_roleWin() override;
    void construct(const Ref<SwfSprite>& window, const Function& fun); // `fun` gets the slot whose trait shall change.
    void initRole(const Ref<RoleModel>& role);

    Ref<RoleModel> hero;

private:
    void fill(const std::vector<Ref<hospital_traitOne>>& slots, const Text& side) const;
    void onSlot(const Ref<hospital_traitOne>& slot, const Text& button);

    Ref<HeadIconBigMainModel> m_head;
    std::vector<Ref<hospital_traitOne>> m_good, m_bad;
    Ref<GamePanel> m_description;
};

class hospital_traitOne final : public GamePanel {
public:
    void construct(const Ref<SwfSprite>& slot, bool good, const Function& fun); // `fun` gets slot and button name.
    void setID(int id); // 0 or below hides it.
    void setOn(bool isLocked);
    bool isOn() const;

    int ID = 0;
    bool isGood = false;

private:
    void onButton(const Text& name) override { Fun(this, name); }
};

template <>
Class& classOf<hospital_roleWin>();
template <>
Class& classOf<hospital_traitOne>();
