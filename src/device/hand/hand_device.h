// A device that a test or `drive` moves by hand. Nothing in it waits for the clock: a frame comes when it is asked for,
// and by then all work in the background is done.

#pragma once

#include "device/desktop_device.h"

#include <limits>

class HandFiles;
class HandNetwork;

class HandDevice final : public DesktopDevice {
public:
    struct Options {
        int width = 1136;
        int height = 640;
        double date = 1735732800000; // 2025-01-01 12:00 UTC
        unsigned seed = 1; // The seed of the random numbers.
        std::string package = ""; // The one beside the program, unless one is given.
        std::string storage = ""; // A temporary folder that goes with the device, unless one is given.
        bool hasGpu = false;
        bool isHurried = false; // True: finished work waits when a frame is full, as on a real device.
    };
    HandDevice();
    explicit HandDevice(const Options&);

    void step(int frames = 1);

    // What happens to the device.
    void resize(int width, int height);
    void activate(bool isActive);
    void turnClock(double milliseconds); // Changes the date; timers go on as before.
    void loseContext();
    void fillDisk(bool isFull, int writesLeft = 0); // Writes fail as long as the disk is full.
    // Files whose path ends so can't be read, from now on or for the next `count` times. 0 makes them readable again.
    void failReads(const std::string& ending, int count = std::numeric_limits<int>::max());
    bool hasTime() const override { return !m_isHurried || Device::hasTime(); }
    using Device::input; // The player's input; it arrives with the next frame.

    // Another end of the network in this process, such as a server: delivers what has come, false when there was
    // nothing.
    std::function<bool()> pollPeer;
    std::vector<NetworkInterface> interfaces = { { "eth0", true } };

    std::optional<std::string> chosenFile; // The file that the player chooses when he is asked.

    // What the game has asked of the device.
    std::vector<std::string> openedAddresses;
    bool isHandShown = false;
    std::vector<std::vector<std::string>> nativeCalls;
    std::function<std::optional<std::string>(const std::vector<std::string>& arguments)> answerNative;

    class RecordingWebView final : public WebView {
    public:
        void open(const std::string& address, int x, int y, int width, int height) override;
        void close() override;

        std::vector<std::string> addresses; // All addresses that were opened.
        bool isOpen = false;
        WebView* shown = nullptr; // The view of whoever plays the phone, or null.
    };
    RecordingWebView& webView() override
    {
        m_webView.shown = phoneView.get();
        return m_webView;
    }
    std::optional<std::string> callNative(const std::vector<std::string>& arguments) override;

    void run() override; // Steps until exit().
    void exit() override { m_isRunning = false; }
    void startText(int, int, int, int) override { m_takesText = true; }
    void stopText() override { m_takesText = false; }
    int width() const override { return m_width; }
    int height() const override { return m_height; }
    bool isActive() const override { return m_isActive; }
    int dotsPerInch() const override { return 96; }
    bool hasGpu() const override { return m_hasGpu; }
    bool showsFrames() const override { return false; }
    unsigned framebuffer() const override;
    void present() override { }
    void openAddress(const std::string& address) override { openedAddresses.push_back(address); }
    std::string clipboard() const override { return m_clipboard; }
    void clipboard(const std::string& text) override { m_clipboard = text; }
    void keepAwake(bool) override { }
    void showHand(bool shows) override { isHandShown = shows; }
    void chooseFile(const std::string& title, const std::vector<std::string>& patterns, const std::string& startFolder,
        std::function<void(std::optional<std::string> path)>) override;

private:
    HandDevice(const Options&, std::unique_ptr<HandFiles>);
    void deliverWork() override;

    HandFiles& m_handFiles;
    HandNetwork* m_handNetwork;
    double m_frame = 0;
    int m_width;
    int m_height;
    bool m_hasGpu;
    bool m_isHurried;
    bool m_isActive = true;
    bool m_isRunning = false;
    std::string m_clipboard;
    RecordingWebView m_webView;
    Timer m_choice;
};
