// The mailbox. It takes mails from the start of the game on, and the hub hears "收到邮件" for each new one.

#pragma once

#include "Games/Models/MailModelDataOne.h"
#include "net/Net_SocketCMD.h"

class MailWindow;

class MailModel final : public Object {
public:
    MailModel();
    ~MailModel() override;
    void construct(); // The game has only one mailbox.
    void destroyF(); // The mails stay for the next mailbox, until the server sends its list.

    static Ref<List> Arr_mail; // The mails, each a MailModelDataOne; null until the first comes.
    int getNowMailNum(bool unread = false) const;
    Ref<MailModelDataOne> getMail(int id) const; // Null when there is none.

    void initView(const Function& fun = nullptr); // Opens the window; `fun` hears when the player closes it.
    void clearView();

    int nowID = 0; // The selected mail's id; 0 for none.
    bool busy = false; // A claim is on its way.
    void onReadF(); // Marks the selected mail as read, unless it has gifts.
    void onClaimF(); // Asks for the selected mail's gifts.

private:
    void onMessage(const Value& message);
    void onList(const Value& mails);
    void onNewMails(const Value& mails);
    void onFlags(const Value& flags);
    void onClaimed(const Value& reply);
    void onDeleted(const Value& ids);
    void setFlag(MailModelDataOne& mail, int flag);
    void setBusy(bool isBusy);

    Ref<MailWindow> m_view;
    Ref<Net_SocketCMD> m_command;
    int m_claimed = 0;
    int m_player = 0; // Whose letters these are.
};

template <>
Class& classOf<MailModel>();
