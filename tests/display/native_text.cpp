/*
 * Plays a person at the keyboard and the touch screen and checks what a text field makes of it:
 * editing, limits, composed input, focus, clipboard, scrolling and tabbing. Input is queued on the
 * device and reaches the field when the device steps. The tests then compare the field's text and
 * selection, written as one string, or the focus events gathered in a string. The field has to
 * hold the focus before typing changes it.
 */
#include "display/text/native_text.h"
#include "device/hand/hand_device.h"
#include "display/quad.h"
#include "display/stage.h"
#include "display/text/font.h"
#include "object/numbers.h"
#include "object/statics.h"

#include <gtest/gtest.h>

namespace {

class NativeTexts : public testing::Test {
protected:
    // The field is 200 wide and starts at 100, 100. With letters of size 20, a Chinese character
    // is 20 wide, on which the positions in the tests rest.
    NativeTexts()
    {
        Font::path = "package/fonts/wqy-microhei.ttc";
        field->viewPort({ 100, 100, 200, 30 });
        field->format({ .size = 20 });
        field->attach();
        for (const char* type : { NativeText::FOCUS_IN, NativeText::FOCUS_OUT })
            field->addEventListener(type, [this, type] { heard += type + std::string(" "); });
    }
    // This body runs before the members are destroyed, so the device and the field still exist
    // during the reset.
    ~NativeTexts() override { Statics::reset(Lifetime::Run); }

    void touch(Touch::Phase phase, double x, double y)
    {
        device.input(Touch{ .phase = phase, .x = x, .y = y });
        device.step();
    }
    // Letters are typed. "<" and ">" are the arrow keys, "{" and "}" the same with shift, "^" and "v" lead up and down,
    // "[" and "]" are home and end, "-" erases backwards, "+" forwards and "~" is the return key.
    void type(std::string_view keys)
    {
        static constexpr std::string_view names = "<>{}^v[]-+~";
        static constexpr int codes[] = { 37, 39, 37, 39, 38, 40, 36, 35, 8, 46, 13 };
        // One character is taken off per round. takeCharacter shortens keys, and the difference to
        // whole gives the bytes of that character, three for 金, which are sent together. Looking
        // up the first byte alone is enough, since the bytes of longer UTF-8 characters don't
        // occur among the ASCII names.
        while (!keys.empty()) {
            const auto key = names.find(keys[0]);
            const std::string_view whole = keys;
            takeCharacter(keys);
            if (key == names.npos)
                device.input(TypedText{ std::string(whole.substr(0, whole.size() - keys.size())) });
            else
                device.input(KeyPress{ .code = codes[key], .hasShift = key == 2 || key == 3 });
        }
        device.step();
    }
    void press(char letter)
    {
        device.input(KeyPress{ .code = letter, .hasControl = true });
        device.step();
    }
    // The text with "|" for the caret, or one at each end of the selection.
    std::string state() const
    {
        // With "abc" selected from 1 to 3 this gives "a|bc|". With start and end both 1 the middle
        // is empty and the first bar is left out: "a|bc".
        const Text text = field->text();
        const int start = field->selectionStart(), end = field->selectionEnd();
        return (text.substring(0, start) + (start < end ? "|" : "") + text.substring(start, end) + "|"
            + text.substring(end))
            .string();
    }

    HandDevice device;
    const Ref<NativeText> field = make<NativeText>();
    std::string heard;
};

} // namespace

TEST_F(NativeTexts, AreEdited)
{
    // An arrow without shift collapses a selection to its end on that side instead of moving on:
    // after "abc{{" the left arrow leads to 1, and after "abc[}}" the right one leads to 2. The
    // sign 𝄞 takes two UTF-16 units, but is passed and erased as one. In a single line, up leads
    // to the start and down to the end.
    const std::pair<const char*, const char*> cases[] = { // keys, text
        { "金币", "金币|" }, { "abc<<x", "ax|bc" }, { "abc<-", "a|c" }, { "abc<+-", "a|" }, { "ab-----", "|" },
        { "abc[x]y", "xabcy|" }, { "abc{{", "a|bc|" }, { "abc{{x", "ax|" }, { "abc{{-", "a|" }, { "abc{{<x", "ax|bc" },
        { "abc[}}>x", "abx|c" }, { "a𝄞<x", "ax|𝄞" }, { "a𝄞-", "a|" }, { "𝄞[+", "|" }, { "𝄞<>b", "𝄞b|" },
        { "ab^x", "x|ab" }, { "ab<vx", "abx|" }
    };
    for (const auto& [keys, expected] : cases) {
        field->text("");
        field->assignFocus();
        type(keys);
        EXPECT_EQ(state(), expected) << keys;
    }
    // From here on the return key breaks the line. The field kept its focus from the cases above,
    // so the second loop needn't assign it.
    field->isMultiline(true);
    // Home and end go by the lines as shown: in the last case the text wraps after nine
    // characters, so home leads to index 9, not to 0.
    const std::pair<const char*, const char*> longCases[]
        = { { "ab~cd^x", "abx|\ncd" }, { "ab~~cd[^^]x", "abx|\n\ncd" }, { "ab~", "ab\n|" }, { "ab~^vx", "ab\nx|" },
              { "一二三四五六七八九十十一[x", "一二三四五六七八九x|十十一" } };
    for (const auto& [keys, expected] : longCases) {
        field->text("");
        type(keys);
        EXPECT_EQ(state(), expected) << keys;
    }
}

TEST_F(NativeTexts, TakeOnlyWhatIsAllowed)
{
    // A length of 0 sets no limit, and nullptr no restriction. The space between two ranges is
    // itself allowed, as in "Ab c". With two units allowed, "a" leaves room for half of 𝄞, so the
    // sign is refused whole, and the b after it is not taken either.
    const std::tuple<const char*, int, const char*, const char*> cases[] = { // restriction, length, typed, text
        { "0-9", 0, "a1b2 三3", "123|" }, { "A-Z a-z", 0, "Ab 1_c", "Ab c|" }, { "A-Z a-z 0-9", 0, "aZ09é", "aZ09|" },
        { nullptr, 3, "金币不足", "金币不|" }, { nullptr, 2, "a𝄞b", "a|" }, { "", 0, "a", "|" }
    };
    field->assignFocus();
    for (const auto& [restriction, length, typed, expected] : cases) {
        field->text("");
        field->restrict = restriction;
        field->maxChars = length;
        device.input(TypedText{ typed });
        device.step();
        EXPECT_EQ(state(), expected) << typed;
    }
    field->restrict = "0-9";
    field->text("abc");
    EXPECT_EQ(field->text(), "abc") << "the limits are for the player";
    press('A');
    // The refused letter must not erase the selection that it would have replaced.
    type("d");
    EXPECT_EQ(state(), "|abc|");
}

TEST_F(NativeTexts, ShowWhatIsBeingComposed)
{
    field->text("ab");
    field->assignFocus();
    type("<");
    const auto compose = [&](const char* text) {
        device.input(TypedText{ text, true });
        device.step();
    };
    // Measured before composing, as letters in the making count for the width shown but not for
    // text().
    const double width = field->textWidth();
    compose("jin");
    compose("jin bi");
    type("-<");
    EXPECT_EQ(field->text(), "ab") << "not yet decided, and the keys are the input method's";
    EXPECT_GT(field->textWidth(), width);
    // Committed text takes the place of what was being composed.
    type("金币");
    EXPECT_EQ(state(), "a金币|b");
    compose("bu");
    // An empty composition withdraws "bu" and leaves the text as it was.
    compose("");
    EXPECT_EQ(state(), "a金币|b");
    compose("zu");
    NativeText::clearFocus();
    EXPECT_EQ(field->text(), "a金币zub") << "what was seen stays";
}

TEST_F(NativeTexts, HoldTheFocusFromPressToPress)
{
    std::string below;
    Screen::current().classic->addEventListener(MouseEvent::MOUSE_DOWN, [&] { below += "press "; });
    Screen::current().classic->addEventListener(KeyEvent::KEY_DOWN, [&] { below += "key "; });
    field->text("金币不足");
    type("x");
    EXPECT_EQ(field->text(), "金币不足") << "nobody listens yet";
    EXPECT_EQ(std::exchange(below, ""), "");

    // 42 to the right of the field's edge lies just past the second character.
    touch(Touch::Phase::Began, 142, 110);
    EXPECT_EQ(state(), "金币|不足");
    touch(Touch::Phase::Moved, 400, 300);
    touch(Touch::Phase::Ended, 400, 300);
    EXPECT_EQ(state(), "金币|不足|") << "also beyond the field";
    // A key that the focused field takes must not reach the stage's own listener.
    type("<");
    EXPECT_EQ(below, "");
    EXPECT_EQ(heard, "focusIn ");
    touch(Touch::Phase::Began, 400, 300);
    EXPECT_EQ(below, "press ") << "it also reaches what lies there";
    EXPECT_EQ(std::exchange(heard, ""), "focusIn focusOut ");

    // Removal has to come last: the loop makes the field visible and editable again, but doesn't
    // put it back on the stage, and the check after the loop relies on that.
    const std::function<void()> waysOut[] = { [&] { type("~"); }, [&] { field->visible(false); },
        [&] { field->isEditable(false); }, [&] { field->removeFromParent(); } };
    for (const auto& leave : waysOut) {
        field->assignFocus();
        EXPECT_EQ(NativeText::focused(), field);
        leave();
        EXPECT_EQ(NativeText::focused(), nullptr);
        EXPECT_EQ(std::exchange(heard, ""), "focusIn focusOut ");
        field->assignFocus(); // The first way alone leaves the field able to.
        NativeText::clearFocus();
        heard = "";
        field->visible(true);
        field->isEditable(true);
    }
    field->assignFocus();
    EXPECT_EQ(NativeText::focused(), nullptr) << "it is not on the stage";
}

TEST_F(NativeTexts, LetAListenerKeepAKeyFromItsWork)
{
    field->text("ab");
    field->assignFocus();
    // The listener stops the erasing alone, so the left arrow still moves the caret.
    field->addEventListener(KeyEvent::KEY_DOWN, [](const Ref<Event>& event) {
        if (static_cast<KeyEvent&>(*event).keyCode == 8)
            event->preventDefault();
    });
    type("-<");
    EXPECT_EQ(state(), "a|b");
}

TEST_F(NativeTexts, CopyAndPaste)
{
    field->text("金币");
    field->assignFocus();
    press('A');
    press('C');
    EXPECT_EQ(device.clipboard(), "金币");
    // The line break and the tab are dropped in a single line, and the byte that is not valid
    // UTF-8 turns into the replacement character U+FFFD.
    device.clipboard("a\r\nb\t\xFF");
    press('V');
    EXPECT_EQ(state(), "ab\xEF\xBF\xBD|");
    press('A');
    field->isPassword(true);
    // Cutting a password neither fills the clipboard nor erases the selection.
    press('X');
    EXPECT_EQ(device.clipboard(), "a\r\nb\t\xFF") << "a password is not copied";
    EXPECT_EQ(state(), "|ab\xEF\xBF\xBD|");
}

TEST_F(NativeTexts, ScrollWithTheCaret)
{
    const auto caret = [&] {
        Painter painter({ 0, 0, 1000, 1000 });
        field->render(painter);
        // The caret is the last thing printed. The search skips the final line break, and the
        // number after "box " is the caret's x.
        const std::string printed = painter.print(), last = printed.substr(printed.rfind("\n", printed.size() - 2) + 1);
        return stringToNumber(last.substr(4, last.find(' ', 4) - 4));
    };
    field->assignFocus();
    EXPECT_EQ(caret(), 100);
    // Fourteen characters are 280 wide, so the text scrolls until the caret stands at 299, the
    // last unit inside the field.
    type("一二三四五六七八九十十一十二");
    EXPECT_EQ(caret(), 299);
    // Two characters back is 299 - 40 = 259. The caret is still in sight, so the text doesn't
    // scroll.
    type("<<");
    EXPECT_EQ(caret(), 259);
    type("[");
    EXPECT_EQ(caret(), 100);
    field->format({ .size = 20, .align = TextFormat::Align::Center });
    EXPECT_EQ(caret(), 100) << "a long text starts at the left";
    field->text("");
    EXPECT_NEAR(caret(), 200, 1);
}

TEST_F(NativeTexts, PassTheFocusOnWithTab)
{
    const Ref<NativeText> below = make<NativeText>(), hidden = make<NativeText>();
    hidden->viewPort({ 100, 150, 200, 30 });
    hidden->attach();
    hidden->visible(false);
    below->viewPort({ 0, 200, 200, 30 });
    below->attach();
    field->assignFocus();
    std::string order;
    // Tab passes over the hidden field and goes round at the end. With shift it goes round the
    // other way.
    for (const bool hasShift : { false, false, true, true }) {
        device.input(KeyPress{ .code = 9, .hasShift = hasShift });
        device.step();
        order += NativeText::focused() == field ? "field " : NativeText::focused() == below ? "below " : "? ";
    }
    EXPECT_EQ(order, "below field below field ");
}
