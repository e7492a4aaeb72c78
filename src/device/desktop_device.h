// What the real and the hand-driven device share.

#pragma once

#include "device/device.h"
#include "device/secret_store.h"

class DesktopDevice : public Device {
public:
    std::optional<std::string> secret(std::string_view name) override { return m_secrets.read(name); }
    void secret(std::string_view name, std::optional<std::string_view> bytes) override { m_secrets.write(name, bytes); }
    std::string systemName() const override;

    // Stand-ins for what only phones have.
    class RecordingWebView final : public WebView {
    public:
        void open(const std::string& address, int x, int y, int width, int height) override;
        void close() override { isOpen = false; }

        std::vector<std::string> addresses; // All that were opened.
        bool isOpen = false;
    };
    RecordingWebView& webView() override { return m_webView; }
    std::optional<std::string> callNative(const std::vector<std::string>& arguments) override;
    std::vector<std::vector<std::string>> nativeCalls;

protected:
    // `keyFile` holds the key of the encrypted store. Without a name it lies in the store, which then hides nothing.
    DesktopDevice(double startDate, std::unique_ptr<Files>, const std::string& keyFile);

private:
    SecretStore m_secrets;
    RecordingWebView m_webView;
};
