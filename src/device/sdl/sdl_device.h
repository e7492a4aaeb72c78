// The real device: a window with its GPU context, a sound card, and frames that keep to the clock.

#pragma once

#include "device/desktop_device.h"
#include "device/sdl/file_dialog.h"
#include "device/sdl/sound_card.h"
#include "device/sdl/window.h"

#include <chrono>

class SdlDevice final : public DesktopDevice {
public:
    struct Options {
        std::string title;
        int width = 1136; // The window's width, in the system's units.
        int height = 640;
        bool grows = false; // True: the window opens as large as the screen has room for, and the player may change
                            // it. The game, which fits itself to its first size, then grows and shrinks as a whole.
        std::string package;
        std::string storage;
        std::string keyFile = ""; // The file with the key of the encrypted store.
    };
    explicit SdlDevice(const Options&); // Throws an Error where there is no display.

    static std::string programFolder(); // The folder in which the program lies.
    static std::string userFolder(const std::string& name); // The folder in which the program may keep its files.

    void run() override;
    void exit() override { m_isRunning = false; }
    void startText(int x, int y, int width, int height) override;
    void stopText() override;
    int width() const override { return m_width; }
    int height() const override { return m_height; }
    bool isActive() const override { return m_isActive; }
    int dotsPerInch() const override;
    bool hasGpu() const override { return true; }
    bool showsFrames() const override { return true; }
    unsigned framebuffer() const override { return 0; }
    Area drawingArea() const override { return m_area; }
    void present() override { SDL_GL_SwapWindow(m_window.handle()); }
    void openAddress(const std::string& address) override;
    std::string clipboard() const override;
    void clipboard(const std::string& text) override { SDL_SetClipboardText(text.c_str()); }
    void keepAwake(bool isAwake) override { isAwake ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver(); }
    void showHand(bool) override;
    void chooseFile(const std::string& title, const std::vector<std::string>& patterns, const std::string& startFolder,
        std::function<void(std::optional<std::string> path)>) override;

private:
    void takeEvents();
    void take(const SDL_Event&);
    struct Place {
        double x, y;
    };
    Place inPicture(double x, double y) const; // Takes a place of the window, in the system's units.
    void touch(SDL_FingerID, Touch::Phase, const Place&);
    void measure();

    Window& m_window;
    SoundCard m_soundCard;
    std::chrono::steady_clock::time_point m_start;
    const bool m_keepsSize;
    int m_width = 0;
    int m_height = 0;
    Area m_area = {};
    int m_unitsWide = 1; // The window's width in the system's units.
    int m_unitsHigh = 1;
    double m_scale = 1; // Pixels for each of them.
    bool m_isActive = true;
    bool m_isRunning = false;
    std::optional<FileDialog> m_fileDialog;
    std::vector<std::optional<SDL_FingerID>> m_fingers; // Pressed fingers, by their numbers in the game.
};
