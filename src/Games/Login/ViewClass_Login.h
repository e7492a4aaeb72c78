// The title: brings the game up to date, loads what every later screen shares, and lets the player in.

#pragma once

#include "display/container.h"

class LoginV_newsWin;
class LoginV_userAgreement;
class LoginV_vertionMc;
class MyEventManagerOne;
class MySoundManagerOne;
class MySourceManagerOne;
class MyViewBtnController;
class MyViewTXController;
class ProgressBar;
class SwfSprite;
class Title_RegistView;
class ViewClass_Update;

class ViewClass_Login final : public Sprite {
public:
    void construct();
    void destroyF() { dispose(); }
    void dispose() override;

    bool busy() const { return m_isBusy; } // The buttons are dead and the inputs hidden.
    void busy(bool);
    // An account to log in with, as {"账号", "密码"}; anything else only ends the registration.
    void onSecondBackF(const Value& info);

private:
    void init();
    void readDevice();
    void readPhone();

    void onUpdataEnd();
    void onStartProgress();
    void onProgress(const Value& progress);
    void onShared();
    void onPages(double share);
    void onProgressEnd();
    void showControls(bool shows);

    void onClickF(const Text& name);
    void onShowUpdataInfo();
    void onNewsClosed();
    void enterAsGuest();
    void askForGuest();
    void onGuest(const Value& reply);
    void login();
    void netLoginF(const Value& reply);
    void enter(const Value& reply);

    Ref<MySourceManagerOne> m_assets;
    Ref<MySoundManagerOne> m_sounds;
    Ref<SwfSprite> m_view;
    Ref<MyViewTXController> m_texts;
    Ref<MyViewBtnController> m_buttons;
    Ref<LoginV_vertionMc> m_version;
    Ref<LoginV_userAgreement> m_agreement;
    Ref<ViewClass_Update> m_update; // These three while they are open.
    Ref<Title_RegistView> vSecond;
    Ref<LoginV_newsWin> m_news;
    bool m_isBusy = false;

    Ref<SwfSprite> m_loading; // While the shared assets load
    Ref<ProgressBar> m_bar;
    Ref<MyEventManagerOne> m_events;
    int m_loadedCount = 0;
};

template <>
Class& classOf<ViewClass_Login>();
