// A window in which the player makes an account of his own: a name, the password twice, and a phone if he likes.

#pragma once

#include "Games/Models/views/PhoneBindModel.h"
#include "ui/GameWindow.h"

class AccountWindow : public GameWindow {
public:
    Text 账号; // The name and the password, as the player typed them.
    Text 密码;
    Ref<PhoneBindModel> phoneMo;

protected:
    void onOpen() override;
    bool takeEntries(); // False when something is wrong with them, which the player is told.
    void writePhone(Net_SocketCMD& request) const;
};

template <>
Class& classOf<AccountWindow>();
