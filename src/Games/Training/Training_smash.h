// The heroes who are to be taken apart, each in a slot.

#pragma once

#include "Games/Models/RoleModel.h"
#include "ui/GamePanel.h"

class HeadIconBigMainModel;
class smash_tarOne;

class Training_smash final : public GamePanel {
public:
    Training_smash();
    ~Training_smash() override;
    // `fun` gets "取消" and the id of a hero who was tapped, or "分解" and the ids of all.
    void construct(const Ref<SwfSprite>& panel, const Function& fun);
    void initRole(const Ref<List>& heroes); // Null empties the slots.
    int maxNum() const { return Arr_one->length(); }

    Ref<List> Arr_one = list(); // The slots, each a smash_tarOne.

private:
    void onButton(const Text& name) override;
};

class smash_tarOne final : public GamePanel {
public:
    smash_tarOne();
    ~smash_tarOne() override;
    void construct(const Ref<SwfSprite>& slot, const Function& fun); // `fun` gets the slot.
    void setRole(const Ref<RoleModel>& hero);

    Ref<RoleModel> Tar;

private:
    Ref<HeadIconBigMainModel> m_head;
};

template <>
Class& classOf<Training_smash>();
template <>
Class& classOf<smash_tarOne>();
