// The window with the news, all of which an update replaces as one library.

#pragma once

#include "assets/MySourceManagerOne.h"
#include "ui/MyView/MySlideMC.h"
#include "ui/MyView/MyViewBtnController.h"

class LoginV_newsWin final : public Sprite {
public:
    void construct(const Function& fun); // Called when the player closes it.
    void destroyF() { dispose(); }
    void dispose() override;

private:
    void onLoaded();
    void onClose();

    Function Fun;
    Ref<MySourceManagerOne> m_assets;
    Ref<SwfSprite> m_window;
    Ref<MyViewBtnController> m_buttons;
    Ref<MySlideMC> m_news;
};

template <>
Class& classOf<LoginV_newsWin>();
