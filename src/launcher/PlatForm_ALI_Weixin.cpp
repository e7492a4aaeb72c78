/*
 * Gives the game its phone services: requests go out as texts through MANE, and later answers come
 * back through onEvent(). A payment goes from onWantPay(), which opens the page, to onPageEnd(),
 * which sends "Pay" if the player chose a way to pay. Then onPaid(), or the timer of onReturn() if
 * no answer comes, leads to on充值成功(), which calls the waiting Fun充值. Waiting callbacks are taken
 * out before they are called, so none runs twice. The object outlives the modules, and
 * forgetCallbacks() cuts its ties to one that is unloaded.
 */
#include "launcher/PlatForm_ALI_Weixin.h"

#include "device/device.h"
#include "display/stage.h"
#include "object/console.h"
#include "wire/text_record.h"

REFLECT(PlatForm_ALI_Weixin, Object, forgetCallbacks, _登陆, on登陆成功, on生成账号, on获得登陆验证, on登陆验证,
    onWantPay, on充值成功, on更新APK, get手机网络, on获取权限, on获取设备信息, _关闭F, onNoChanelExitProvided,
    blackScreenHelper, Platform, MANE, Fun登陆, Fun充值, dicPayValue, Fun更新, Fun权限);

// Looked up at each use and not stored, since a restart may bring another module with its own
// Config.
static Value config() { return Class::named("com.MyClass.Config"); }

// The channel has left a file of its name in the package: "VerType/shop.ver".
static Text channelName()
{
    const Files& files = Device::current().files();
    for (const Text name : files.list(files.package() + "/VerType"))
        if (name.contains(".ver"))
            return name.slice(0, -4);
    return nullptr;
}

void PlatForm_ALI_Weixin::construct(const Function& onReady)
{
    MANE = make<MyANE>();
    MANE->FunEvent = [this](const Value& event) { onEvent(event); }; // A bound method would hold this.
    if (const Text channel = channelName()) {
        Platform = channel;
        Console::write("Platform=" + channel);
    }
    if (onReady)
        m_ready = Device::current().after(100, [onReady] { onReady(); });
}

void PlatForm_ALI_Weixin::forgetCallbacks()
{
    Fun登陆 = Fun更新 = Fun权限 = nullptr;
    dropPayment();
}

// With the flag down, a late answer from the phone starts nothing, and destroyF() closes the page
// without calling onPageEnd().
void PlatForm_ALI_Weixin::dropPayment()
{
    Fun充值 = nullptr;
    m_isPaying = false;
    m_payment.stop();
    if (const Ref<PayWebView> page = std::exchange(m_page, nullptr))
        page->destroyF();
}

Value PlatForm_ALI_Weixin::call(const char* operation, const Value& argument) const
{
    return MANE->EC->call({ "MyFun", operation, argument });
}

// Login

void PlatForm_ALI_Weixin::_登陆(const Function& callback)
{
    // There is nothing to wait for: the callback runs before this returns.
    Fun登陆 = callback;
    on登陆成功();
}

void PlatForm_ALI_Weixin::on登陆成功()
{
    if (const Function waiting = std::exchange(Fun登陆, nullptr))
        waiting();
}

// Payments

void PlatForm_ALI_Weixin::onWantPay(const Function& callback, const Value& request)
{
    // A new request replaces the one before, whose callback is dropped without being called.
    dropPayment();
    Fun充值 = callback;
    dicPayValue = request;
    config().call("stopGpuF", { true });
    const Ref<Map> order = record({ { "player", request["player"] }, { "id", request["id"] }, { "yuan", request["元"] },
        { "name", request["name"].isAbsent() ? Value("钻石") : request["name"] } });
    // Optional entries are left out when absent, not written as null.
    if (!request["钻石"].isAbsent())
        order->set("diamond", request["钻石"]);
    if (!request["type"].isAbsent())
        order->set("type", request["type"]);
    m_page = make<PayWebView>(bind<&PlatForm_ALI_Weixin::onPageEnd>(this), order);
}

void PlatForm_ALI_Weixin::onPageEnd(const Text& kind)
{
    m_page = nullptr;
    // No kind means that the page was left without paying. The game is released the same way, and
    // Fun充值 gets true here too, so its argument does not tell whether something was paid.
    if (!kind)
        return on充值成功();
    const Value& request = dicPayValue;
    const Value diamonds = "钻石x " + request["钻石"].toText();
    // The amount is given in hundredths as well: 6 becomes 600. Player 1001, id 3 and type "gift"
    // are joined to "1001_3_gift". Without a name, 60 diamonds are called "钻石x 60".
    const Ref<Map> payment = record({ { "ID", request["id"] }, { "人民币_分", request["元"].number() * 100 },
        { "人民币_元", request["元"] }, { "数量", 1 },
        { "验证", request["player"].toText() + "_" + request["id"].toText() + "_" + request["type"].toText() },
        { "方式", kind }, { "渠道", Platform }, { "货币", request["name"].isAbsent() ? diamonds : request["name"] },
        { "回调", request["回调"] } });
    if (!request["type"].isAbsent())
        payment->set("type", request["type"]);
    // Raised before the call, so that even an immediate answer finds a payment waiting.
    m_isPaying = true;
    Screen::current().classic->addEventListener(Screen::ACTIVATE, bind<&PlatForm_ALI_Weixin::onReturn>(this));
    call("Pay", writeTextRecord(payment));
}

// The phone may tell it late, twice, or of a payment that nobody waits for.
void PlatForm_ALI_Weixin::onPaid(const Text& level)
{
    Console::write("收到充值结果！" + level);
    // The first answer takes the flag, and later ones stop here. The level is only logged: "0" and
    // "1" go on alike.
    if (std::exchange(m_isPaying, false))
        m_payment = Device::current().after(500, [this] { on充值成功(); });
}

// A player back from the payment app, of whose payment nothing is heard, must not stay before a black screen.
void PlatForm_ALI_Weixin::onReturn()
{
    Screen::current().classic->removeEventListener(Screen::ACTIVATE, bind<&PlatForm_ALI_Weixin::onReturn>(this));
    // If the answer came first, the flag is down and the short timer that onPaid() has set is left
    // alone.
    if (m_isPaying)
        m_payment = Device::current().after(10000, [this] {
            m_isPaying = false;
            on充值成功();
        });
}

void PlatForm_ALI_Weixin::on充值成功()
{
    const Ref<PlatForm_ALI_Weixin> self = this;
    // Fun充值 is looked up when Config calls back and not now, so a payment dropped in between tells
    // nobody.
    config().call("onRecoverGpuFromANE", { Function([self] {
        if (const Function waiting = std::exchange(self->Fun充值, nullptr))
            waiting(true);
    }) });
}

// Other services

void PlatForm_ALI_Weixin::on更新APK(const Function& callback, const Text& address)
{
    // onEvent() calls this only when the update fails; then it gets false and the reason.
    Fun更新 = callback;
    call("update", address);
}

void PlatForm_ALI_Weixin::get手机网络(const Function& callback) const
{
    const Value answer = call("获得手机网络");
    // Without a text for an answer the callback still comes, with null.
    callback(answer.isText() ? readTextRecord(answer.text(), false, TrueIf::NotZero)["网络"] : Value(nullptr));
}

void PlatForm_ALI_Weixin::on获取权限(const Function& callback, const Text& permission)
{
    Fun权限 = callback;
    call("获取权限", writeTextRecord(record({ { "type", permission } })));
}

void PlatForm_ALI_Weixin::on获取设备信息(const Function& callback) const { callback(call("获得手机信息")); }

void PlatForm_ALI_Weixin::onEvent(const Value& event)
{
    const Text code = event["code"].text(), level = event["level"].text();
    if (code == "支付") {
        onPaid(level);
    } else if (code == "更新失败") {
        if (const Function waiting = std::exchange(Fun更新, nullptr))
            waiting(false, level);
    } else if (code.startsWith("权限")) {
        // Granted unless the code is "权限报错" or the level is "0"; other codes that begin with "权限"
        // count as answers too.
        if (const Function waiting = std::exchange(Fun权限, nullptr))
            waiting(code != "权限报错" && level != "0");
    } else {
        Console::write(code == "log" ? level : "收到未处理的ANE回调-->" + code + ":::" + level);
    }
}

void PlatForm_ALI_Weixin::onNoChanelExitProvided()
{
    const Function leave = [] { Device::current().exit(); };
    // The dialog belongs to the module. Where its class is not registered, the program ends
    // without asking.
    if (Class* const dialog = Class::named("com.MyClass.Tools.AlertWindow"))
        Value(dialog).call("showSimpleF", { "是否确认退出游戏？", nullptr, leave, nullptr, true });
    else
        leave();
}
