/*
 * Puts a page view and a call handler on the desktop device, turns a "Pay" call into an order
 * signed with the key file, and posts it to the address that the payment itself names. The
 * server's answer and a failed request both reach end(), which tells the native listener half a
 * second later.
 */
#include "launcher/DesktopPhone.h"

#include "device/crypto.h"
#include "launcher/PageView.h"
#include "object/console.h"
#include "object/json.h"
#include "wire/text_record.h"

DesktopPhone::DesktopPhone(DesktopDevice& device, std::string keyFile) : m_device(device), m_keyFile(std::move(keyFile))
{
    device.phoneView = std::make_unique<PageView>();
    device.phoneCall = [this](const std::vector<std::string>& call) {
        if (call.size() > 2 && call[1] == "Pay")
            pay(readTextRecord(call[2], false));
    };
}

// Both handlers must go, since phoneCall holds a bare pointer to this object.
DesktopPhone::~DesktopPhone()
{
    m_device.phoneView = nullptr;
    m_device.phoneCall = nullptr;
}

void DesktopPhone::pay(const Value& payment)
{
    const std::optional<std::string> key = m_device.files().read(m_keyFile);
    if (!key)
        return end("no key of a payment service");
    // Joined with "_" by the platform class: "1001_3_gift" gives player 1001.
    const Value player = payment["验证"].text().characters()->split("_")->at(0); // "player_goods_type"
    const std::string order = writeJson(record({ { "order", Crypto::toBase64(Crypto::randomBytes(12)) },
        { "id", payment["ID"] }, { "player", player.integer() } }));
    // The signature covers exactly the text sent on the second line, so the order must not be
    // written anew.
    m_notice = m_device.network().request({ .address = "http://" + payment["回调"].text().string(),
        .isPost = true,
        .body = Crypto::toBase64(Crypto::sign(order, *key)) + "\n" + order,
        .onDone = [this](const std::string& answer) { end(answer); },
        .onFailure = [this](const std::string& reason) { end(reason); } });
}

void DesktopPhone::end(const std::string& result)
{
    Console::write("The payment has ended: " + result);
    m_end = m_device.after(500, [this, result] {
        m_device.tell(m_device.onNative, std::string("支付"), std::string(result == "ok" ? "1" : "0"));
    });
}
