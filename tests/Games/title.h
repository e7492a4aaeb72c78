// The title, as a player finds it.

#pragma once

#include "Games/Login/ViewClass_Login.h"
#include "Games/played.h"
#include "ui/MyView/MyTextInput.h"

// Starts the game up to the login window on a device with the small package. The account exists
// before open() is called, so a test can log in at once.
class Title : public Played {
protected:
    explicit Title(const HandDevice::Options& options = { .package = "package.small" })
        : Played(options)
    {
        server.accounts.create("小明", "geheim");
    }

    static bool isReady()
    {
        // The button alone is not enough, since the window can still be busy. The window is asked
        // last, after the button has been found.
        const Ref<DisplayObject> button = findNode("btn_登录");
        return button && button->visible() && !topmost<ViewClass_Login>()->busy();
    }
    void open()
    {
        play("start");
        ASSERT_TRUE(waitFor(isReady)) << said() << log;
        // Drops the requests of the start, so that a test sees just its own.
        asked("");
    }
    static MyTextInput& input(const char* name)
    {
        // Throws instead of returning null, so a wrong name ends the test with a clear message.
        auto* found = topmost<MyTextInput>([&](MyTextInput& one) { return one.Name == name; });
        if (!found)
            throw Error(std::string("there is no ") + name);
        return *found;
    }
    static std::string typed(const char* name) { return input(name).text().string(); }
    void type(const Text& account, const Text& password)
    {
        input("txi_账号").text(account);
        input("txi_密码").text(password);
    }
};
