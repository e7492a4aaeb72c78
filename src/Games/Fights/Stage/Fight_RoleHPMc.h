// The bar of a fighter's life at his place, with his turn in the round.

#pragma once

#include "assets/atlas/SwfSprite.h"
#include "ui/MyView/MyViewAllCompsController.h"

class Fight_Role;

class Fight_RoleHPMc final : public Sprite {
public:
    void construct(Fight_Role* role);
    void destroyF() { dispose(); }
    void dispose() override;
    void onShowF();
    void setActPosition(int place);

private:
    Fight_Role* m_role = nullptr;
    Ref<SwfSprite> m_view;
    Ref<DisplayObject> _mc;
    Ref<MyViewAllCompsController> m_controls;
    double m_width = 0; // The width of a full bar.
};

template <>
Class& classOf<Fight_RoleHPMc>();
