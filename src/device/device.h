// The device under the game: window, clocks, input, files, stores, network, sound and system services.
//
// One thread. The device calls its host once for each frame, and before it delivers, in this order, input, finished
// network and file work, ends of sounds, and timers that are due. Whatever a callback throws ends in `onError`, never
// in the caller.

#pragma once

#include "device/files.h"
#include "device/input.h"
#include "device/network.h"
#include "device/sound.h"
#include "device/timers.h"
#include "object/object.h"

#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

class WorkerProgram;
class WorkerThread;

class Device {
public:
    static Device& current(); // Throws when there is none.
    static bool exists();
    Device(const Device&) = delete;
    virtual ~Device();

    // Frames and time. A frame's time lies on a grid of 1000/30 ms; a late frame takes the next free slot.
    static constexpr double frameLength = 1000.0 / 30;
    std::function<void()> onFrame;
    std::function<void(const std::exception&)> onError;
    // Calls the callback and hands to onError what it throws. Without an onError that goes on to the caller.
    void guard(const std::function<void()>& callback);
    // The same for a callback that may be unset, and that may replace or end what holds it: a copy is called.
    template <class Callback, class... Given>
    void tell(Callback callback, const Given&... given)
    {
        if (callback)
            guard([&] { callback(given...); });
    }
    // Both clocks stand still during a frame. Milliseconds, with fractions, since 1970 and since the start:
    double now() const { return m_startDate + runningTime(); }
    double runningTime() const { return m_frame * frameLength; }
    static double stopwatch(); // Milliseconds of the machine's clock: to measure work, never for the game.
    virtual bool hasTime() const; // Whether this frame has time for what the next one could do as well.
    [[nodiscard]] Timer after(double milliseconds, std::function<void()>); // Fires once, also in the background.
    [[nodiscard]] Timer every(double milliseconds, std::function<void()>); // Fires as often as it is due.
    // Does what takes longer than a frame has. `work` runs on a thread, and may touch nothing that is counted by
    // reference; `delivery` comes in a later frame.
    void workLater(std::function<void()> work, std::function<void()> delivery);
    // The same for a program that goes on, and answers.
    [[nodiscard]] std::unique_ptr<WorkerThread> startWorker(std::unique_ptr<WorkerProgram>);
    virtual void run() = 0; // Runs until exit().
    virtual void exit() = 0;

    // Input, in device pixels.
    std::function<void(const Touch&)> onTouch;
    std::function<void(const Wheel&)> onWheel;
    std::function<void(const KeyPress&)> onKey;
    std::function<void(const TypedText&)> onText; // Text comes only between startText and stopText.
    std::function<void()> onInput; // Called once a frame's input has come, before replies and timers.
    virtual void startText(int x, int y, int width, int height) = 0; // The place for the input method's choices.
    virtual void stopText() = 0;

    // The window. A process opens one, at the start or never.
    std::function<void()> onResize;
    std::function<void()> onExposed; // The window has lost what it showed, to another one that lay over it.
    std::function<void(bool isActive)> onActive; // A desktop's window is in the background only while minimised.
    virtual int width() const = 0; // Pixels.
    virtual int height() const = 0;
    virtual bool isActive() const = 0;
    virtual int dotsPerInch() const = 0;

    // The GPU. Drawing goes into `framebuffer`. After a loss every GPU object is gone, and the context is a new one.
    std::function<void()> onContextLost;
    virtual bool hasGpu() const = 0;
    virtual bool showsFrames() const = 0; // False where a picture is only taken when somebody asks for it.
    virtual unsigned framebuffer() const = 0;
    struct Area {
        int x, y, width, height;
    };
    virtual Area drawingArea() const { return { 0, 0, width(), height() }; } // Where in it the whole picture lies.
    virtual void present() = 0;

    // Files and stores.
    Files& files() { return *m_files; }
    // Reads the encrypted store. Throws a FileError for what is there but can't be read now.
    virtual std::optional<std::string> secret(std::string_view name) = 0;
    virtual void secret(std::string_view name, std::optional<std::string_view> bytes) = 0; // std::nullopt deletes it.

    // Network and sound.
    Network& network() { return *m_network; }
    Mixer& mixer() { return *m_mixer; }

    // The system.
    virtual std::string systemName() const = 0; // "Linux 6.1 ..."
    virtual void openAddress(const std::string& address) = 0; // The system's own program opens it.
    virtual std::string clipboard() const = 0;
    virtual void clipboard(const std::string& text) = 0;
    virtual void keepAwake(bool) = 0;
    virtual void showHand(bool) = 0; // The pointer is a hand over what can be pressed.
    // The path of a file that the player chooses, or nothing. Patterns: "*.png". Throws an Error when it can't ask him.
    virtual void chooseFile(const std::string& title, const std::vector<std::string>& patterns,
        const std::string& startFolder, std::function<void(std::optional<std::string> path)>)
        = 0;

    // What only phones have.
    class WebView;
    virtual WebView& webView() = 0;
    virtual std::optional<std::string> callNative(const std::vector<std::string>& arguments) = 0;
    std::function<void(const std::string& code, const std::string& level)> onNative;

protected:
    explicit Device(double startDate);

    using Input = std::variant<Touch, Wheel, KeyPress, TypedText>;
    void input(Input); // Keeps it for the next frame, which gets one move of each finger at most.
    void runFrame(double frame); // `frame`: its place in the grid, counted from the start.
    virtual void deliverWork(); // Delivers what files and network have finished.

    double m_startDate;
    bool m_takesText = false;
    std::unique_ptr<Files> m_files;
    std::unique_ptr<Network> m_network;
    std::unique_ptr<Mixer> m_mixer;
    std::unique_ptr<class Background> m_background;
    std::unique_ptr<class WorkerThreads> m_workers;

private:
    void deliverInput();

    double m_frame = 0;
    double m_frameStart = 0; // By the stopwatch.
    Timers m_timers;
    std::vector<Input> m_input;
};

class Device::WebView {
public:
    virtual ~WebView() = default;
    virtual void open(const std::string& address, int x, int y, int width, int height) = 0;
    virtual void close() = 0;
    std::function<bool(const std::string& address)> onNavigate; // False keeps the page where it is.
    std::function<void(const std::string& reason)> onFailure;
};
