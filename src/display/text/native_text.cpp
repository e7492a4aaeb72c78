#include "display/text/native_text.h"

#include "device/device.h"
#include "display/stage.h"
#include "display/text/glyph_pages.h"
#include "object/statics.h"

REFLECT(NativeText, TextField, FOCUS_IN, FOCUS_OUT, attach, viewPort, isPassword, isMultiline, isEditable, restrict,
    maxChars, focused, clearFocus, assignFocus, select, readonly(selectionStart), readonly(selectionEnd));

namespace {

constexpr double blinkTime = 500; // Milliseconds
constexpr unsigned selectionColor = 0x3388FF;

enum Key { Backspace = 8, Tab, Enter = 13, End = 35, Home, Left, Up, Right, Down, Delete = 46, Back = 16777238 };

int caretWidth(const TextFormat& format) { return std::max(1, static_cast<int>(format.size / 16)); }

int before(const Text& text, int index) // The place one character back, which may have two units.
{
    const int unit = text.unitAt(index - 2);
    return std::max(0, index - (unit >= 0xD800 && unit < 0xDC00 ? 2 : 1));
}

int behind(const Text& text, int index)
{
    const int unit = text.unitAt(index);
    return std::min(text.length(), index + (unit >= 0xD800 && unit < 0xDC00 ? 2 : 1));
}

} // namespace

static Ref<NativeText> holder; // The text that has the focus.
static std::optional<int> selectingFinger;
static const Statics statics(Lifetime::Run, holder, selectingFinger);

void NativeText::construct()
{
    addEventListener(Event::REMOVED_FROM_STAGE, [this] {
        if (holder == this)
            clearFocus();
    });
}

void NativeText::attach() { Screen::current().typing->addChild(this); }

void NativeText::text(const Text& text)
{
    m_composition = "";
    TextField::text(text);
    m_anchor = m_caret = this->text().length();
    changed();
}

void NativeText::viewPort(const Rectangle& pixels)
{
    x(pixels.x);
    y(pixels.y);
    width(pixels.width);
    height(pixels.height);
}

void NativeText::isPassword(bool value)
{
    m_isPassword = value;
    changed();
}

void NativeText::isMultiline(bool value)
{
    m_isMultiline = value;
    changed();
}

void NativeText::isEditable(bool value)
{
    m_isEditable = value;
    if (!value && holder == this)
        clearFocus();
}

void NativeText::visible(bool value)
{
    TextField::visible(value);
    if (!value && holder == this)
        clearFocus();
}

// Focus

Ref<NativeText> NativeText::focused() { return holder; }

void NativeText::assignFocus()
{
    const Ref<NativeText> kept = this;
    if (holder == this || !m_isEditable || !visible() || !stage())
        return;
    clearFocus();
    if (holder) // A listener has given the focus to another.
        return;
    holder = this;
    Device& device = Device::current();
    m_blinking = device.every(blinkTime, requireRedraw);
    device.startText(
        static_cast<int>(x()), static_cast<int>(y()), static_cast<int>(width()), static_cast<int>(height()));
    moveTo(text().length(), false);
    dispatchEventWith(FOCUS_IN);
}

void NativeText::clearFocus()
{
    const Ref<NativeText> left = holder;
    if (!left)
        return;
    left->endComposition();
    holder = nullptr;
    left->m_blinking.stop();
    Device::current().stopText();
    requireRedraw();
    left->dispatchEventWith(FOCUS_OUT);
}

// Input

bool NativeText::takeTouch(const Touch& touch)
{
    const Point place{ touch.x, touch.y };
    if (touch.phase == Touch::Phase::Began) {
        const Ref<NativeText> pressed = dynamic_cast<NativeText*>(Screen::current().typing->hitTest(place));
        if (holder != pressed)
            clearFocus();
        if (!pressed)
            return false;
        pressed->assignFocus();
        if (holder == pressed) {
            pressed->endComposition();
            pressed->moveTo(pressed->indexAt(place), false);
        }
        selectingFinger = touch.finger;
        return true;
    }
    if (selectingFinger != touch.finger || touch.phase == Touch::Phase::Hover)
        return false;
    if (const Ref<NativeText> text = holder; text && touch.phase == Touch::Phase::Moved)
        text->moveTo(text->indexAt(place), true);
    if (touch.phase == Touch::Phase::Ended)
        selectingFinger.reset();
    return true;
}

bool NativeText::takeKey(const KeyPress& key)
{
    const Ref<NativeText> text = holder;
    if (!text || !key.isDown || key.code == Back) // Other listeners saw the key go down, and must see it come up.
        return false;
    if (!text->m_composition.isEmpty()) // The keys belong to the input method.
        return true;
    const Ref<KeyEvent> event = make<KeyEvent>(KeyEvent::KEY_DOWN);
    event->keyCode = key.code;
    text->dispatchEvent(event);
    if (!event->isDefaultPrevented && holder == text)
        text->press(key);
    return true;
}

void NativeText::press(const KeyPress& key)
{
    const bool isSelected = m_anchor != m_caret;
    const Place place = placeOf(m_caret);
    if (key.hasControl)
        return shortcut(key.code);
    switch (key.code) {
    case Backspace:
        return isSelected ? erase(m_anchor, m_caret) : erase(before(text(), m_caret), m_caret);
    case Delete:
        return isSelected ? erase(m_anchor, m_caret) : erase(m_caret, behind(text(), m_caret));
    case Left:
        return moveTo(isSelected && !key.hasShift ? selectionStart() : before(text(), m_caret), key.hasShift);
    case Right:
        return moveTo(isSelected && !key.hasShift ? selectionEnd() : behind(text(), m_caret), key.hasShift);
    case Up:
        return moveTo(place.line > 0 ? indexAt(place.x, place.line - 1) : 0, key.hasShift);
    case Down:
        return moveTo(place.line + 1 < numLines() ? indexAt(place.x, place.line + 1) : text().length(), key.hasShift);
    case Home:
        return moveTo(indexAt(-INFINITY, place.line), key.hasShift);
    case End:
        return moveTo(indexAt(INFINITY, place.line), key.hasShift);
    case Enter:
        return m_isMultiline ? insert("\n") : clearFocus();
    case Tab:
        return giveFocusOn(key.hasShift);
    }
}

// Goes on to the next text beside this one, in the order of the layout; behind the last one comes the first.
void NativeText::giveFocusOn(bool isBack)
{
    std::vector<Ref<NativeText>> texts;
    for (const Ref<DisplayObject>& other : parent()->children())
        if (auto* text = dynamic_cast<NativeText*>(other.get()); text && text->visible() && text->m_isEditable)
            texts.push_back(text);
    const std::size_t own = std::ranges::find(texts, this, &Ref<NativeText>::get) - texts.begin();
    texts[(own + (isBack ? texts.size() - 1 : 1)) % texts.size()]->assignFocus();
}

void NativeText::shortcut(int code)
{
    Device& device = Device::current();
    if (code == 'A')
        select(0, text().length());
    else if (code == 'V')
        insert(Text::fromOutside(device.clipboard()));
    if ((code != 'C' && code != 'X') || m_anchor == m_caret || m_isPassword)
        return;
    device.clipboard(text().substring(m_anchor, m_caret).string());
    if (code == 'X')
        erase(m_anchor, m_caret);
}

void NativeText::takeText(const TypedText& typed)
{
    const Ref<NativeText> text = holder;
    if (!text)
        return;
    text->m_composition = "";
    const Text given = Text::fromOutside(typed.text);
    if (!typed.isComposition) {
        text->insert(given);
    } else if (!given.isEmpty()) {
        text->erase(text->m_anchor, text->m_caret);
        text->m_composition = given;
    }
    text->changed();
}

// Editing

void NativeText::endComposition()
{
    if (const Text composed = std::exchange(m_composition, ""); !composed.isEmpty()) {
        insert(composed);
        changed();
    }
}

bool NativeText::isAllowed(char32_t code) const
{
    if (code < ' ' || code == 0x7F)
        return code == '\n' && m_isMultiline;
    for (std::string_view rest = restrict; !rest.empty();) {
        const char32_t first = takeCharacter(rest);
        const bool isRange = rest.size() > 1 && rest[0] == '-';
        rest.remove_prefix(isRange);
        const char32_t last = isRange ? takeCharacter(rest) : first;
        if (first <= code && code <= last)
            return true;
    }
    return !restrict;
}

void NativeText::insert(std::string_view typed)
{
    const int start = selectionStart(), end = selectionEnd();
    int room = maxChars > 0 ? maxChars - text().length() + end - start : 0x7fffffff;
    std::string taken;
    while (!typed.empty()) {
        const std::string_view whole = typed;
        const char32_t code = takeCharacter(typed);
        if (!isAllowed(code))
            continue;
        room -= code >= 0x10000 ? 2 : 1;
        if (room < 0)
            break;
        taken += whole.substr(0, whole.size() - typed.size());
    }
    if (taken.empty())
        return;
    const Text added = taken;
    TextField::text(text().substring(0, start) + added + text().substring(end));
    moveTo(start + added.length(), false);
}

void NativeText::erase(int from, int to)
{
    const int start = std::min(from, to);
    TextField::text(text().substring(0, start) + text().substring(std::max(from, to)));
    moveTo(start, false);
}

void NativeText::moveTo(int index, bool extendsSelection)
{
    m_caret = std::clamp(index, 0, text().length());
    if (!extendsSelection)
        m_anchor = m_caret;
    m_lastChange = Device::current().runningTime();
    requireRedraw();
}

void NativeText::select(int from, int to)
{
    moveTo(from, false);
    moveTo(to, true);
}

// Places

TextLayout NativeText::layOut() const
{
    Text shown = text();
    if (!m_composition.isEmpty())
        shown = shown.substring(0, m_caret) + m_composition + shown.substring(m_caret);
    if (m_isPassword) {
        std::string dots;
        for (int unit = 0; unit < shown.length(); ++unit)
            dots += "●";
        shown = dots;
    }
    TextFormat format = this->format();
    format.verticalAlign = m_isMultiline ? TextFormat::VerticalAlign::Top : TextFormat::VerticalAlign::Center;
    const TextBox box{ .width = std::max(1.0, this->box().width - caretWidth(format)),
        .height = this->box().height,
        .wraps = m_isMultiline };
    TextLayout layout = ::layOut(shown, format, box);
    if (layout.width > box.width && format.align != TextFormat::Align::Left) { // The text scrolls, from its start.
        format.align = TextFormat::Align::Left;
        layout = ::layOut(shown, format, box);
    }
    for (TextLayout::Glyph& glyph : layout.glyphs)
        glyph.underline = glyph.index >= m_caret && glyph.index < m_caret + m_composition.length();
    return layout;
}

NativeText::Place NativeText::placeOf(int index) const
{
    const auto& [glyphs, lines, width, height, scale] = layout();
    const auto start = [&](const TextLayout::Line& line) { // The last line alone can be empty.
        return line.glyphCount > 0 ? glyphs[line.firstGlyph].index : glyphs.back().index + 1;
    };
    int line = static_cast<int>(lines.size()) - 1;
    while (line > 0 && start(lines[line]) > index)
        --line;
    double x = lines[line].left;
    for (int place = 0; place < lines[line].glyphCount; ++place) {
        const TextLayout::Glyph& glyph = glyphs[lines[line].firstGlyph + place];
        if (glyph.index >= index)
            break;
        x = glyph.x + glyph.advance;
    }
    return { x, line };
}

int NativeText::indexAt(double x, int line) const
{
    const auto& [glyphs, lines, width, height, scale] = layout();
    const TextLayout::Line& on = lines[line];
    for (int place = 0; place < on.glyphCount; ++place) {
        const TextLayout::Glyph& glyph = glyphs[on.firstGlyph + place];
        const bool endsWrappedLine = place + 1 == on.glyphCount && line + 1 < static_cast<int>(lines.size());
        if (x < glyph.x + glyph.advance / 2 || endsWrappedLine)
            return glyph.index;
    }
    return text().length();
}

int NativeText::indexAt(const Point& pixels)
{
    scrollToCaret();
    const Point place = globalToLocal(pixels) + m_scroll;
    int line = numLines() - 1;
    while (line > 0 && layout().lines[line].top > place.y)
        --line;
    return indexAt(place.x, line);
}

// Moves the text no further than it must.
void NativeText::scrollToCaret()
{
    const auto follow = [](double& scroll, double start, double end, double size, double whole) {
        scroll = std::min(std::max(scroll, end - size), start);
        scroll = std::max(0.0, std::min(scroll, whole - size));
    };
    if (holder != this) {
        m_scroll = {};
        return;
    }
    const Place caret = placeOf(m_caret + m_composition.length());
    const TextLayout::Line& line = layout().lines[caret.line];
    const int thickness = caretWidth(format());
    follow(m_scroll.x, caret.x, caret.x + thickness, box().width, layout().width + thickness);
    if (m_isMultiline)
        follow(m_scroll.y, line.top, line.top + line.height, box().height, layout().height);
}

void NativeText::draw(Painter& painter)
{
    scrollToCaret();
    painter.pushClip(box());
    const Matrix outer = painter.state.matrix;
    painter.state.matrix = outer * Matrix{ 1, 0, 0, 1, -m_scroll.x, -m_scroll.y };
    if (holder == this) {
        const Place start = placeOf(selectionStart()), end = placeOf(selectionEnd());
        for (int index = start.line; index <= end.line && m_anchor != m_caret; ++index) {
            const TextLayout::Line& line = layout().lines[index];
            const double left = index == start.line ? start.x : line.left;
            const double right = index == end.line ? end.x : line.left + line.width;
            painter.box({ left, line.top, right - left, line.height }, { .color = selectionColor, .alpha = 0.4 });
        }
    }
    GlyphPages::current().draw(painter, layout());
    if (holder == this && std::fmod(Device::current().runningTime() - m_lastChange, 2 * blinkTime) < blinkTime) {
        const Place caret = placeOf(m_caret + m_composition.length());
        const TextLayout::Line& line = layout().lines[caret.line];
        painter.box(
            { caret.x, line.top, static_cast<double>(caretWidth(format())), line.height }, { .color = format().color });
    }
    painter.state.matrix = outer;
    painter.popClip();
}
