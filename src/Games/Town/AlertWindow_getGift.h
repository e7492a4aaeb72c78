// Lists what the player has won, or will win.

#pragma once

#include "ui/GameWindow.h"

class AlertWindow_getGift final : public GameWindow {
public:
    // The callback gets true from the button, and false from a tap beside the things. Without a sprite the window is
    // "spr_提示_获得物品".
    void construct(const Ref<SwfSprite>& windowSprite, const Ref<List>& rewards, const Function& fun);

private:
    void onButton(const Text&) override { leave(true); }
};

template <>
Class& classOf<AlertWindow_getGift>();
