// What the real and the hand-driven device share.

#pragma once

#include "device/device.h"
#include "device/secret_store.h"

class DesktopDevice : public Device {
public:
    std::optional<std::string> secret(std::string_view name) override { return m_secrets.read(name); }
    void secret(std::string_view name, std::optional<std::string_view> bytes) override { m_secrets.write(name, bytes); }
    std::string systemName() const override;

    // Whoever plays the phone gives these; else what only phones have fails at once.
    std::unique_ptr<WebView> phoneView;
    std::function<void(const std::vector<std::string>& call)> phoneCall;
    WebView& webView() override { return phoneView ? *phoneView : m_webView; }
    std::optional<std::string> callNative(const std::vector<std::string>& call) override
    {
        tell(phoneCall, call);
        return std::nullopt;
    }

protected:
    // `keyFile` holds the key of the encrypted store. Without a name it lies in the store, which then hides nothing.
    DesktopDevice(double startDate, std::unique_ptr<Files>, const std::string& keyFile);

private:
    class MissingWebView final : public WebView {
    public:
        void open(const std::string& address, int x, int y, int width, int height) override;
        void close() override { m_failure.stop(); }

    private:
        Timer m_failure;
    };

    SecretStore m_secrets;
    MissingWebView m_webView;
};
