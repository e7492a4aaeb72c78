// A text that the player edits, above everything else on the screen and placed in its pixels. It takes the keyboard and
// the input method while it has the focus. A press on it gives it the focus, one anywhere else takes it away.

#pragma once

#include "device/input.h"
#include "device/timers.h"
#include "display/text/text_field.h"

#include <optional>

class NativeText final : public TextField {
public:
    static constexpr const char* FOCUS_IN = "focusIn";
    static constexpr const char* FOCUS_OUT = "focusOut";
    // KeyEvent::KEY_DOWN comes before a key does its work, which preventDefault() keeps it from.

    void construct();

    void attach(); // Adds it to the screen, above the others there. removeFromParent() takes it away.
    using TextField::text;
    void text(const Text&) override; // Whatever is written here is taken; the limits are for the player.
    Rectangle viewPort() const { return { x(), y(), width(), height() }; }
    void viewPort(const Rectangle& pixels);
    bool isPassword() const { return m_isPassword; } // True: shows dots.
    void isPassword(bool);
    bool isMultiline() const { return m_isMultiline; } // False: the return key ends the typing. Tab goes on.
    void isMultiline(bool);
    bool isEditable() const { return m_isEditable; }
    void isEditable(bool);
    using DisplayObject::visible;
    void visible(bool) override;
    Text restrict; // What can be typed, as characters and ranges: "A-Z a-z". Null: anything.
    int maxChars = 0; // The most UTF-16 units that can be typed. 0: any number.

    static Ref<NativeText> focused();
    static void clearFocus();
    void assignFocus(); // Does nothing while it is hidden, off the stage or not editable.
    void select(int from, int to); // The caret is at the second.
    int selectionStart() const { return std::min(m_anchor, m_caret); }
    int selectionEnd() const { return std::max(m_anchor, m_caret); }

    // The device's input comes here first. True: nobody else gets it.
    static bool takeTouch(const Touch&);
    static bool takeKey(const KeyPress&);
    static void takeText(const TypedText&);

    void draw(Painter&) override;

private:
    struct Place {
        double x = 0;
        int line = 0;
    };

    TextLayout layOut() const override;
    Place placeOf(int index) const; // The index counts in the shown text, with what is being composed.
    int indexAt(double x, int line) const;
    int indexAt(const Point& pixels);
    void scrollToCaret();
    void moveTo(int index, bool extendsSelection);
    void insert(std::string_view typed);
    void erase(int from, int to);
    void endComposition();
    bool isAllowed(char32_t code) const;
    void press(const KeyPress&);
    void shortcut(int code);
    void giveFocusOn(bool isBack);

    bool m_isPassword = false;
    bool m_isMultiline = false;
    bool m_isEditable = true;
    int m_anchor = 0; // The place where the selection began.
    int m_caret = 0;
    Text m_composition = "";
    Point m_scroll;
    double m_lastChange = 0; // The caret blinks from here on.
    Timer m_blinking;
};

template <>
Class& classOf<NativeText>();
