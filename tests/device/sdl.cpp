#include "device/sdl/sdl_device.h"
#include "temporary_folder.h"

#include <GLES3/gl3.h>
#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <thread>

class RealDevice : public testing::Test {
protected:
    RealDevice()
    {
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
        SDL_setenv("SDL_AUDIODRIVER", "disk", true); // Writes what would be heard.
        SDL_setenv("SDL_DISKAUDIOFILE", (folder + "/heard").c_str(), true);
        device.emplace(SdlDevice::Options{ .title = "Test", .package = folder, .storage = folder });
    }
    void run(int frames, const std::function<void()>& onFrame = nullptr)
    {
        device->onFrame = [&] {
            if (onFrame)
                onFrame();
            if (--frames == 0)
                device->exit();
        };
        device->run();
    }

    const TemporaryFolder temporary;
    const std::string& folder = temporary.path;
    std::optional<SdlDevice> device;
};

TEST_F(RealDevice, KeepsToTheClock)
{
    const auto date = [] {
        return std::chrono::duration<double, std::milli>(std::chrono::system_clock::now().time_since_epoch()).count();
    };
    run(1);
    const double start = device->runningTime();
    const double startDate = device->now();
    EXPECT_NEAR(startDate, date(), 60'000);
    int count = 0;
    run(10, [&] {
        if (++count == 5)
            std::this_thread::sleep_for(std::chrono::milliseconds(200));
        const double place = device->runningTime() / Device::frameLength;
        EXPECT_NEAR(place, std::round(place), 0.0001);
        EXPECT_LT(device->now(), date() + 1) << "no frame comes early";
    });
    const double passed = device->runningTime() - start;
    EXPECT_GT(passed, 10 * Device::frameLength + 100) << "what was missed is not caught up";
    EXPECT_NEAR(device->now() - startDate, passed, 0.001);
}

TEST_F(RealDevice, TakesInput)
{
    std::string seen;
    device->onTouch = [&](const Touch& touch) {
        seen += "bmeh"[static_cast<int>(touch.phase)] + std::to_string(touch.finger) + ":"
            + std::to_string(std::lround(touch.x)) + "," + std::to_string(std::lround(touch.y)) + " ";
    };
    device->onWheel = [&](const Wheel& wheel) { seen += "w" + std::to_string(std::lround(wheel.delta)) + " "; };
    device->onKey = [&](const KeyPress& key) {
        seen += std::string(key.hasControl ? "ctrl+" : "") + (key.isDown ? "d" : "u") + std::to_string(key.code) + " ";
    };
    device->onText = [&](const TypedText& text) { seen += (text.isComposition ? "?" : "") + text.text + " "; };
    const auto push = [](auto change) {
        SDL_Event event = {};
        change(event);
        SDL_PushEvent(&event);
    };
    const auto mouse = [&](unsigned type, int x, int button = SDL_BUTTON_LEFT) {
        push([&](SDL_Event& event) {
            event.type = type;
            if (type == SDL_MOUSEMOTION) {
                event.motion.x = x;
                event.motion.state = button;
            } else {
                event.button.x = x;
                event.button.button = button;
            }
        });
    };
    const auto finger = [&](unsigned type, int id, float x) {
        push([&](SDL_Event& event) {
            event.type = type;
            event.tfinger.fingerId = id;
            event.tfinger.x = x / device->width();
        });
    };
    const auto key = [&](unsigned type, int code, int held = 0) {
        push([&](SDL_Event& event) {
            event.type = type;
            event.key.keysym.sym = code;
            event.key.keysym.mod = held;
        });
    };
    const auto text = [&](unsigned type, const char* given) {
        push([&](SDL_Event& event) {
            event.type = type;
            if (type == SDL_TEXTEDITING_EXT)
                event.editExt.text = SDL_strdup(given);
            else
                std::strcpy(type == SDL_TEXTINPUT ? event.text.text : event.edit.text, given);
        });
    };
    run(1); // What the window tells of itself.
    seen.clear();

    mouse(SDL_MOUSEMOTION, 1, 0);
    mouse(SDL_MOUSEBUTTONDOWN, 2);
    mouse(SDL_MOUSEBUTTONDOWN, 2, SDL_BUTTON_RIGHT);
    mouse(SDL_MOUSEMOTION, 3);
    mouse(SDL_MOUSEBUTTONUP, 4);
    run(1);
    EXPECT_EQ(seen, "h0:1,0 b0:2,0 m0:3,0 e0:4,0 ");
    seen.clear();

    finger(SDL_FINGERDOWN, 70, 5);
    finger(SDL_FINGERDOWN, 71, 6);
    finger(SDL_FINGERUP, 70, 5);
    finger(SDL_FINGERDOWN, 72, 7);
    finger(SDL_FINGERMOTION, 71, 8);
    finger(SDL_FINGERUP, 71, 8);
    finger(SDL_FINGERMOTION, 99, 9); // A finger that never went down here.
    run(1);
    EXPECT_EQ(seen, "b0:5,0 b1:6,0 e0:5,0 b0:7,0 m1:8,0 e1:8,0 ");
    seen.clear();

    key(SDL_KEYDOWN, SDLK_w, KMOD_LCTRL);
    key(SDL_KEYUP, SDLK_w);
    for (const int code : { SDLK_LEFT, SDLK_RETURN, SDLK_KP_0, SDLK_KP_9, SDLK_F12, SDLK_7, SDLK_AC_BACK, SDLK_MUTE })
        key(SDL_KEYDOWN, code);
    push([](SDL_Event& event) {
        event.type = SDL_MOUSEWHEEL;
        event.wheel.preciseY = 2;
    });
    text(SDL_TEXTINPUT, "unasked");
    run(1);
    EXPECT_EQ(seen, "ctrl+d87 u87 d37 d13 d96 d105 d123 d55 d16777238 w2 ");
    seen.clear();

    device->startText(0, 0, 100, 20);
    text(SDL_TEXTEDITING, "jin");
    text(SDL_TEXTEDITING_EXT, "jin/");
    text(SDL_TEXTINPUT, "金");
    run(1);
    EXPECT_EQ(seen, "?jin ?jin/ 金 ");
    device->stopText();

    device->clipboard("抄");
    EXPECT_EQ(device->clipboard(), "抄");
    push([](SDL_Event& event) { event.type = SDL_QUIT; });
    device->onFrame = nullptr;
    device->run(); // The run ends by itself.
}

TEST_F(RealDevice, ShowsTheWholePictureInAWindowOfAnySize)
{
    device.reset();
    device.emplace(SdlDevice::Options{ .title = "Test", .grows = true, .package = folder, .storage = folder });
    run(1);
    const int width = device->width(), height = device->height();
    SDL_Window* const window = Window::open("", 0, 0).handle();
    SDL_SetWindowSize(window, 2 * width, 3 * height);
    device->onResize = [] { ADD_FAILURE() << "the game fits itself once"; };
    std::string seen;
    device->onTouch = [&](const Touch& touch) {
        seen += std::to_string(std::lround(touch.x)) + "," + std::to_string(std::lround(touch.y)) + " ";
    };
    run(1);
    const Device::Area area = device->drawingArea();
    EXPECT_EQ(std::tuple(area.x, area.y, area.width, area.height), std::tuple(0, height / 2, 2 * width, 2 * height));
    for (const auto& [x, y] : { std::pair{ 20, height / 4 }, { 20, height / 2 + 8 } })
        for (const unsigned type : { SDL_MOUSEBUTTONDOWN, SDL_MOUSEBUTTONUP }) {
            SDL_Event event = {};
            event.type = type;
            event.button.button = SDL_BUTTON_LEFT;
            event.button.x = x;
            event.button.y = y;
            SDL_PushEvent(&event);
        }
    run(1);
    EXPECT_EQ(seen, "10,4 10,4 ") << "nothing is pressed beside the picture";
    SDL_SetWindowSize(window, width, height);
}

TEST_F(RealDevice, TellsThatItCannotShowPages)
{
    int failures = 0;
    device->webView().onFailure = [&](const std::string&) { ++failures; };
    device->webView().open("file:///pay.html", 0, 0, 100, 100);
    EXPECT_EQ(failures, 0);
    run(2);
    EXPECT_EQ(failures, 1);
}

TEST_F(RealDevice, LetsThePlayerChooseAFile)
{
    const std::string path = SDL_getenv("PATH");
    SDL_setenv("PATH", folder.c_str(), true);
    std::string seen;
    const auto choose = [&] {
        device->chooseFile("打开文件", { "*.png", "*.jpg" }, "/home", [&](const std::optional<std::string>& chosen) {
            seen += chosen.value_or("nothing");
            device->exit();
        });
    };
    EXPECT_THROW(choose(), Error) << "there is no program for it";
    const auto answer = [&](const std::string& script) {
        device->files().write(folder + "/zenity", "#!/bin/sh\n" + script);
        std::filesystem::permissions(folder + "/zenity", std::filesystem::perms::owner_all);
        seen.clear();
        choose();
        EXPECT_THROW(choose(), Error) << "one at a time";
        device->run();
        return seen;
    };
    EXPECT_EQ(answer("echo \"$*\""), "--file-selection --title=打开文件 --filename=/home/ --file-filter=*.png *.jpg ");
    EXPECT_EQ(answer("exit 1"), "nothing");
    SDL_setenv("PATH", path.c_str(), true);
}

TEST_F(RealDevice, DrawsAndSounds)
{
    bool isLost = false, isExposed = false;
    device->onContextLost = [&] { isLost = true; };
    run(1);
    device->onExposed = [&] { isExposed = true; };
    SDL_Event event = {};
    event.type = SDL_RENDER_DEVICE_RESET;
    SDL_PushEvent(&event);
    event = {};
    event.type = SDL_WINDOWEVENT;
    event.window.event = SDL_WINDOWEVENT_EXPOSED;
    SDL_PushEvent(&event);
    run(2, [&] {
        glBindFramebuffer(GL_FRAMEBUFFER, device->framebuffer());
        glClearColor(1, 0, 0, 1);
        glClear(GL_COLOR_BUFFER_BIT);
        EXPECT_EQ(glGetError(), GL_NO_ERROR);
        device->present();
    });
    EXPECT_TRUE(isLost);
    EXPECT_TRUE(isExposed);
    EXPECT_TRUE(device->isActive());
    EXPECT_GT(device->dotsPerInch(), 0);

    std::string wave("RIFF\x2c\0\0\0WAVEfmt \x10\0\0\0\1\0\1\0\x44\xac\0\0\x88\x58\1\0\2\0\x10\0data\x08\0\0\0", 44);
    wave += std::string("\0\x40\0\x40\0\x40\0\x40", 8); // Half of the full level
    device->mixer().play(device->mixer().load(wave), { .times = 0 });
    const std::string heard = folder + "/heard";
    for (const auto before = std::filesystem::file_size(heard); std::filesystem::file_size(heard) < before + 50'000;)
        run(1);
    device.reset();
    std::ifstream file(heard, std::ios::binary);
    file.seekg(-8, std::ios::end);
    float pair[2] = {};
    file.read(reinterpret_cast<char*>(pair), sizeof pair);
    EXPECT_NEAR(pair[0], 0.5, 0.001);
    EXPECT_NEAR(pair[1], 0.5, 0.001);
}
