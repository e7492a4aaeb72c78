// The agreement that a player accepts before the login: a box to tick, and a link to the page about privacy.

#pragma once

#include "assets/atlas/SwfSprite.h"
#include "ui/MyView/MyViewBtnController.h"

class LoginV_userAgreement final : public Object {
public:
    void construct(const Ref<SwfSprite>& spr);
    void destroyF();

    bool canLogin() const; // It is accepted, or there is nothing to tick.
    void visible(bool);

    static inline Text privacyPage; // Its address. Without one the game server has the page.

private:
    void onClickF(const Text& name);

    Ref<SwfSprite> m_sprite;
    Ref<DisplayObject> m_tick;
    Ref<MyViewBtnController> m_buttons;
};

template <>
Class& classOf<LoginV_userAgreement>();
