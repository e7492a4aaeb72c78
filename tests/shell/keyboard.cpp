/*
 * Checks how MyKeyboardManager turns key events into listener calls and into the state that isDown
 * tells. The fixture sends events through a plain dispatcher in place of a real stage, and
 * listeners append words to one string, so both the number and the order of calls show. Force
 * calls change the state without an event.
 */
#include "shell/Keyboard.h"
#include "display/touch_event.h"
#include "shell/MyKeyboardManager.h"

#include <gtest/gtest.h>

namespace {

class KeyboardManager : public testing::Test {
protected:
    ~KeyboardManager() override { keys->destroyF(); }

    // Whether the platform may still do what it does with the key.
    bool send(const char* type, int code)
    {
        const Ref<KeyEvent> event = make<KeyEvent>();
        event->type = type;
        event->keyCode = code;
        stage->dispatchEvent(event);
        return !event->isDefaultPrevented;
    }
    void press(int code) { send(KeyEvent::KEY_DOWN, code); }
    void release(int code) { send(KeyEvent::KEY_UP, code); }
    Function note(const char* word)
    {
        return [this, word] { heard += word; };
    }

    // Declared before keys, which is built on it.
    const Ref<EventDispatcher> stage = make<EventDispatcher>();
    const Ref<MyKeyboardManager> keys = make<MyKeyboardManager>(stage);
    std::string heard;
};

} // namespace

TEST_F(KeyboardManager, TellsOncePerPress)
{
    const Function down = note("down ");
    const Function every = [this](const Value& key) { heard += key.toText().string() + " "; };
    // Adding the same function twice must not make it heard twice.
    keys->addFunctionListener(Keyboard::LEFT, down);
    keys->addFunctionListener(Keyboard::LEFT, down);
    keys->addFunctionListener(Keyboard::LEFT, note("up "), "up");
    // A null key means every key. This listener hears the press before those of the key itself,
    // although it was added last.
    keys->addFunctionListener(nullptr, every);
    press(37);
    press(37);
    EXPECT_TRUE(keys->isDown(37));
    release(37);
    release(37);
    EXPECT_EQ(std::exchange(heard, ""), "37 down up ");
    // Key 38 isn't down, so forcing it up tells nobody.
    keys->onForceUp(38);
    keys->removeFunctionListener(nullptr, every);
    keys->removeFunctionListener(37, down);
    keys->onForceDown(37);
    EXPECT_EQ(heard, "");
    keys->onUpAll();
    EXPECT_FALSE(keys->isDown(37));

    EXPECT_THROW(keys->addFunctionListener(37, down, "press"), Error);
    EXPECT_THROW(keys->removeFunctionListener(37, nullptr), Error);

    // Afterwards the stage's events no longer arrive, but the state can still be forced.
    keys->destroyF();
    press(39);
    EXPECT_FALSE(keys->isDown(39));
    keys->onForceDown(39);
    EXPECT_TRUE(keys->isDown(39));
}

TEST_F(KeyboardManager, TranslatesSuppressesAndPauses)
{
    // Key 87 counts as 38 from here on, and suppression goes by the translated code.
    keys->add转换Key(87, 38);
    keys->stopEventMop(38);
    EXPECT_FALSE(send(KeyEvent::KEY_DOWN, 87));
    EXPECT_TRUE(send(KeyEvent::KEY_DOWN, 40));
    EXPECT_TRUE(keys->isDown(38));
    EXPECT_FALSE(keys->isDown(87));
    // A paused manager keeps its state, so the release is missed, yet it still suppresses the key.
    // noKeyEvent ends even that, in spite of "all".
    keys->pause = true;
    EXPECT_FALSE(send(KeyEvent::KEY_UP, 87));
    EXPECT_TRUE(keys->isDown(38));
    keys->noKeyEvent = true;
    keys->stopEventMop("all");
    EXPECT_TRUE(send(KeyEvent::KEY_UP, 87));
}

TEST_F(KeyboardManager, KnowsCombinations)
{
    keys->add组合按键监听(list({ 17, 83 }), note("both "));
    // The text "ctrl" adds no condition: this combination is heard for 83 alone, with or without
    // 17.
    keys->add组合按键监听(list({ "ctrl", 83 }), note("any "));
    press(83);
    release(83);
    press(17);
    press(83);
    EXPECT_EQ(heard, "any both any ");
}
