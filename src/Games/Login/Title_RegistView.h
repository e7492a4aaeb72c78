// The window in which a new player makes an account. The callback gets {"账号", "密码"}, or null when he leaves.

#pragma once

#include "Games/Models/PhoneBindModel.h"
#include "assets/MySourceManagerOne.h"
#include "ui/MyView/MyViewBtnController.h"
#include "ui/MyView/MyViewTXController.h"

class Title_RegistView final : public Sprite {
public:
    void construct(const Function& f);
    void destroyF() { dispose(); }
    void dispose() override;

    Function Fun;
    Text 账号; // As they were typed.
    Text 密码;
    bool busy = false;
    Ref<PhoneBindModel> phoneMo;

private:
    void initF() { busy = false; } // The window has opened.
    void onClickUIF(const Text& name);
    Text findFault(const Text& repeated) const; // Null when the account can be made.
    void on开始注册F();
    void onConnected(const Value& isConnected);
    void onReply(const Value& reply);
    void setWaiting(bool waits);
    void leave(const Value& account);

    Ref<MySourceManagerOne> m_assets;
    Ref<SwfSprite> m_window;
    Ref<MyViewTXController> m_texts;
    Ref<MyViewBtnController> m_buttons;
};

template <>
Class& classOf<Title_RegistView>();
