/*
 * Opens the payment page in the device's web view and learns how it went from the addresses that
 * the page goes to. construct() puts the order into the address, listens to the stage's keys and
 * to the view, and opens the page. follows() then sorts what comes: payment apps and intents are
 * passed on, while an exit or error leads to end(), which closes the page and tells FunEnd.
 * m_address is filled just while the page is open, and close() relies on it.
 */
#include "launcher/PayWebView.h"

#include "object/console.h"
#include "object/json.h"

REFLECT(PayWebView, Object, siteAddress);

static constexpr int backKey = 16777238;

static bool isPaymentApp(std::string_view address)
{
    return address.starts_with("weixin://") || address.starts_with("alipays://");
}

// "intent://...#Intent;scheme=alipays;...;end" opens any app, as whoever wrote the page likes. Only payments may.
static std::optional<std::string> paymentIntent(std::string_view address)
{
    const std::size_t settings = address.find("#Intent;");
    if (settings == address.npos)
        return std::nullopt;
    std::string allowed(address.substr(0, settings + 7));
    bool isPayment = false, isOther = false;
    std::string_view rest = address.substr(settings + 8);
    while (!rest.empty()) {
        const std::string_view setting = rest.substr(0, rest.find(';'));
        // The last setting may have no semicolon behind it, hence the limit.
        rest.remove_prefix(std::min(rest.size(), setting.size() + 1));
        if (setting.starts_with("scheme="))
            (setting == "scheme=weixin" || setting == "scheme=alipays" ? isPayment : isOther) = true;
        if (!setting.starts_with("component=") && setting != "SEL") // Both name what is opened whatever the scheme.
            allowed.append(";").append(setting);
    }
    return isPayment && !isOther ? std::optional(allowed) : std::nullopt;
}

// The page reads the order as it was written; in an address "#" and "%" would mean something else.
static std::string addressOf(const std::string& file, const Value& order)
{
    // JSON readers turn these escapes back into the same characters, so the order itself does not
    // change.
    const Text json = Text(writeJson(order)).replaced("#", "\\u0023").replaced("%", "\\u0025");
    return "file://" + file + "?" + json.string();
}

void PayWebView::construct(const Function& onEnd, const Value& order)
{
    FunEnd = onEnd;
    Device& device = Device::current();
    const std::string file = device.files().storage() + "/h5/payH5/index.html";
    Class* const config = Class::named("com.MyClass.Config");
    m_stage = config ? Value(config)["mStage"] : Value();
    if (m_stage.isAbsent() || !device.files().exists(file)) {
        Console::write(m_stage.isAbsent() ? "没有舞台" : "没有index.html文件");
        // m_address is still empty here, so the close() inside end() has no page or listener to
        // remove.
        m_failure = device.after(0, [this] { end(); });
        return;
    }
    m_address = addressOf(file, order);
    m_stage.call("addEventListener", { KeyEvent::KEY_DOWN, bind<&PayWebView::onKey>(this) });
    const Ref<PayWebView> self = this; // The view keeps it until it shows another one.
    device.webView().onNavigate = [self](const std::string& address) { return self->follows(address); };
    device.webView().onFailure = [self](const std::string& reason) {
        Console::write("打开网页失败：" + reason);
        self->end();
    };
    device.webView().open(m_address, 0, 0, m_stage["stageWidth"].integer(), m_stage["stageHeight"].integer());
}

// True lets the view go to the address itself; false means that it was dealt with here. A "trace:"
// address is only logged.
bool PayWebView::follows(const std::string& address)
{
    Console::write(address);
    Device& device = Device::current();
    if (isPaymentApp(address)) {
        device.openAddress(address);
    } else if (address.starts_with("intent:")) {
        if (const std::optional<std::string> intent = paymentIntent(address))
            device.openAddress(*intent);
    } else if (address.starts_with("exit:")) {
        end(address.find("weixin") != address.npos       ? "微信"
                : address.find("alipay") != address.npos ? "支付宝"
                                                         : nullptr);
    } else if (address.starts_with("ERROR")) {
        end();
    } else if (siteAddress && siteAddress == address) {
        // m_address still holds the order, so the player comes back to the same payment.
        device.webView().open(m_address, 0, 0, device.width(), device.height());
    } else {
        return !address.starts_with("trace:");
    }
    return false;
}

void PayWebView::onKey(const Ref<KeyEvent>& event)
{
    // While the page is open no key gets past this listener to later ones, and the back key ends
    // the payment.
    event->stopImmediatePropagation();
    event->preventDefault();
    if (event->keyCode == backKey)
        end();
}

// Tells whether a page was open. A second call finds the address empty and does nothing to the
// stage or the view.
bool PayWebView::close()
{
    m_failure.stop();
    if (m_address.empty())
        return false;
    m_address.clear();
    m_stage.call("removeEventListener", { KeyEvent::KEY_DOWN, bind<&PayWebView::onKey>(this) });
    m_stage = nullptr;
    Device::current().webView().close();
    return true;
}

void PayWebView::end(const Text& kind)
{
    // The callback may drop its owner's reference, as the platform does with m_page, and this
    // object must last until the end of the call.
    const Ref<PayWebView> kept = this;
    close();
    // Taken out before the call, so that a second end() finds nobody to tell.
    if (const Function told = std::exchange(FunEnd, nullptr))
        told(kind);
}

void PayWebView::destroyF()
{
    close();
    FunEnd = nullptr;
    retire();
}
