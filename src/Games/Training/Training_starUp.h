// What the next star of a hero brings, and what it costs.

#pragma once

#include "Games/Models/RoleModel.h"
#include "ui/GamePanel.h"

class HeadIconBigMainModel;

class Training_starUp final : public GamePanel {
public:
    Training_starUp();
    ~Training_starUp() override;
    void construct(const Ref<SwfSprite>& panel, const Function& fun); // Gets {"操作": "升星"}.
    void initRole(const Ref<RoleModel>& hero);
    void startAni(const Function& fun); // Plays a light on his head; `fun` hears when it is over.

private:
    void onButton(const Text& name) override;

    Ref<HeadIconBigMainModel> m_head;
    Ref<RoleModel> m_hero;
    Value m_price; // What the player was shown.
};

template <>
Class& classOf<Training_starUp>();
