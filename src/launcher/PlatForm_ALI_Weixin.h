// What the phone does for the game: log in, pay, update, permissions. The launcher makes one and gives it to each main
// module, where it is Config.PF.
//
// It knows the main module only by the names of its classes.

#pragma once

#include "device/timers.h"
#include "display/event.h"
#include "launcher/MyANE.h"
#include "launcher/PayWebView.h"

class PlatForm_ALI_Weixin final : public Object {
public:
    void construct(const Function& onReady = nullptr);
    ~PlatForm_ALI_Weixin() override { MANE->FunEvent = nullptr; }
    void forgetCallbacks(); // Called when a main module or its game goes. A payment ends without a word.

    void _登陆(const Function& callback);
    void on登陆成功();
    Value on生成账号() const { return nullptr; } // This channel makes no accounts,
    Value on获得登陆验证() const { return dictionary(); } // and has no proof of a login.
    void on登陆验证(const Function& callback) { _登陆(callback); }

    // Opens the page for a request: { id, player, 元, 钻石, name, type, 回调 }. The callback gets true when all is
    // over, whether something was bought or not: the server tells that.
    void onWantPay(const Function& callback, const Value& request);
    void on充值成功();

    void on更新APK(const Function& callback, const Text& address); // `callback` gets false and the reason of a failure.
    void get手机网络(const Function& callback) const; // `callback` gets the kind of network, or null.
    void on获取权限(const Function& callback, const Text& permission); // `callback` gets whether it was granted.
    void on获取设备信息(const Function& callback) const;

    void _关闭F() { onNoChanelExitProvided(); }
    void onNoChanelExitProvided(); // Asks whether to leave.
    void blackScreenHelper() { }

    Text Platform = "本地"; // The channel through which the player got the game.
    Ref<MyANE> MANE;
    Function Fun登陆; // The callbacks that wait for a login and for a payment.
    Function Fun充值;
    Value dicPayValue; // The request of the running payment.
    Function Fun更新;
    Function Fun权限;

private:
    void onEvent(const Value& event);
    void dropPayment(); // Ends the payment without a word.
    void onPageEnd(const Text& kind);
    void onPaid(const Text& level);
    void onReturn();
    Value call(const char* operation, const Value& argument = nullptr) const;

    Timer m_ready;
    Ref<PayWebView> m_page;
    bool m_isPaying = false; // The phone has the order, and has not told the end.
    Timer m_payment; // The timer that ends the payment.
};

template <>
Class& classOf<PlatForm_ALI_Weixin>();
