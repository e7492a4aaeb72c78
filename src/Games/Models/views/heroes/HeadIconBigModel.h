// The large head of a hero, under a frame in the colour of his rank.

#pragma once

#include "Games/Models/RoleModel.h"
#include "assets/atlas/SwfImage.h"
#include "assets/atlas/SwfSprite.h"
#include "ui/GamePanel.h"

class HeadIconBigModel final : public Sprite {
public:
    // A hero, a fighter or null. It takes the cell's place in the layout.
    void construct(const Value& role, const Ref<SwfSprite>& cell, const Text& library = nullptr);
    void initF(const Value& role);
    void destroyF() { dispose(); }
    void dispose() override;

    Ref<RoleModel> rm;

private:
    Ref<SwfSprite> m_cell;
    Ref<SwfImage> m_icon, m_frame;
};

// The large head with the hero's level, stars and name.
class HeadIconBigMainModel final : public GamePanel {
public:
    void construct(const Ref<SwfSprite>& cell);
    void initRole(const Ref<RoleModel>& hero); // Null for none.

    Ref<RoleModel> nowRole;

private:
    void showSigns(bool shown) const;

    Ref<HeadIconBigModel> m_head;
};

template <>
Class& classOf<HeadIconBigModel>();
template <>
Class& classOf<HeadIconBigMainModel>();
