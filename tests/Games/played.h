// The whole game with a server beside it, played by lines as `drive` takes them.
//
//     play("tap btn_登录 \n step 3");
//     EXPECT_EQ(said(), "账号或密码错误！");

#pragma once

#include "display/text/text_field.h"
#include "drive/drive.h"
#include "object/console.h"
#include "ui/MyView/LayerGpuManager.h"
#include "ui/MyView/LoadingSmall.h"
#include "ui/Tools/AlertWindow.h"
#include "warnings.h"

#include <gtest/gtest.h>

#include <sstream>

class Played : public testing::Test {
protected:
    explicit Played(const HandDevice::Options& options = { .package = "package.small" })
        : drive({ .device = options, .server = "" }, output)
    {
        expectWarning("sound "); // The small package has none.
        Console::onLine = [this](std::string_view line) { log.append(line).append("\n"); };
        server.tell("begin rich");
        server.log = [this](std::string_view line) { requests.append(line).append("\n"); };
    }

    void play(const std::string& lines)
    {
        std::istringstream text(lines);
        try {
            drive.run(text);
        } catch (const std::exception& error) {
            ADD_FAILURE() << error.what() << "\nThe log ends with:\n"
                          << log.substr(log.size() - std::min<std::size_t>(log.size(), 1500));
        }
    }
    void tapOn(const DisplayObject& seen, int times = 1) // Where it is seen, whatever takes the taps there.
    {
        const Rectangle box = seen.stage()->toScreen() * seen.getBounds(nullptr);
        const std::string tap
            = "tap " + std::to_string(box.x + box.width / 2) + " " + std::to_string(box.y + box.height / 2) + "\n";
        for (; times > 0; --times)
            play(tap);
        play("step 3");
    }
    bool waitFor(const std::function<bool()>& holds, int frames = 600)
    {
        while (!holds() && --frames > 0)
            device.step();
        return frames > 0;
    }

    // The topmost object of a class on the GPU display.
    template <class T>
    static T* topmost(
        const std::function<bool(T&)>& isIt = nullptr, DisplayObject* from = LayerGpuManager::instance.get())
    {
        if (auto* found = dynamic_cast<T*>(from); found && (!isIt || isIt(*found)))
            return found;
        if (auto* container = dynamic_cast<Container*>(from))
            for (int index = container->numChildren() - 1; index >= 0; --index)
                if (T* found = topmost<T>(isIt, container->getChildAt(index).get()))
                    return found;
        return nullptr;
    }

    // The text of the dialog that is open; "busy" while an indicator shows.
    static std::string said()
    {
        if (!AlertWindow::Instance)
            return LoadingSmall::One ? "busy" : "";
        const Ref<TextField> text = dynamic_cast<TextField*>(findNode("t1").get());
        return text ? text->text().string() : "?";
    }
    void answer(bool isYes) // Presses OK or Cancel.
    {
        device.step(10); // The dialog has opened.
        AlertWindow::Instance->clickF(isYes ? 0 : 1);
        device.step(3);
    }
    static std::string text(const std::string& path) // The text of a field on the display; "?" where there is none.
    {
        const auto* field = dynamic_cast<const TextField*>(findNode(path).get());
        return field ? field->text().string() : "?";
    }

    // Visits and leaves a screen several times; no more objects may live then than after the second time.
    void expectNothingLeft(const std::function<void()>& visit)
    {
        std::map<std::string_view, int> former;
        for (int round = 0; round < 4; ++round) {
            visit();
            device.step(60);
            if (round < 2) // Pools are filled then.
                for (const Class* one : Class::all())
                    former[one->name] = one->live;
        }
        for (const Class* one : Class::all())
            if (one->name != "String") { // Clips read their frames when they first show them.
                EXPECT_LE(one->live, former[one->name]) << one->name;
            }
    }

    // What the client has asked the server since the last time, as far as it holds the word.
    std::string asked(const std::string& word)
    {
        std::istringstream lines(std::exchange(requests, ""));
        std::string found;
        for (std::string line; std::getline(lines, line);)
            if (line.find(word) != std::string::npos)
                found += line + "\n";
        return found;
    }

    std::ostringstream output;
    std::string log; // The log and the requests outlive the game, which speaks to its end.
    std::string requests;
    Drive drive;
    HandDevice& device = drive.hand();
    GameServer& server = drive.inside();
};
