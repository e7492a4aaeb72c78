// The page on which the player pays, over the whole stage. It gets the order in its address, and says how it ended by
// going to an address of its own: "exit:weixin", "exit:alipay", "exit:" or "ERROR".

#pragma once

#include "device/device.h"
#include "display/touch_event.h"

class PayWebView final : public Object {
public:
    // `onEnd` gets "微信", "支付宝", or null when nothing was paid. It comes once, and never before this returns.
    void construct(const Function& onEnd, const Value& order);
    void destroyF(); // Closes the page without calling `onEnd`.

    static inline Text siteAddress; // The operator's site. Whoever is sent there comes back to the page.

private:
    bool follows(const std::string& address);
    void onKey(const Ref<KeyEvent>&);
    void end(const Text& kind = nullptr);
    bool close();

    Function FunEnd;
    std::string m_address;
    Value m_stage; // The stage, while the page is open.
    Timer m_failure;
};

template <>
Class& classOf<PayWebView>();
