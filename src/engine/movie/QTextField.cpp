/*
 * Shows a text as pages, as text with pictures or as a plain field, and can let a whole number
 * count up or down to a new one. Changes are stored in m_text and m_format, and flush() then
 * chooses the layout from isPixelSize, _h and the text. The first two kinds are drawn by a node in
 * m_rich, which takes the place of m_field while it is used. Counting runs on a timer that lays
 * out each step, and EVENT_UPDATE_SIZE reports new sizes.
 */
#include "engine/movie/QTextField.h"

#include "device/device.h"
#include "display/filter.h"
#include "display/stage.h"
#include "display/text/font.h"
#include "display/tween.h"
#include "object/numbers.h"
#include "shell/Config.h"

#include <cmath>

REFLECT(QTextField, Sprite, EVENT_UPDATE_NUM, EVENT_UPDATE_SIZE, setText, text, setBeforeText, setFilter, size, flush,
    paperArr, showPage, currPage, isAnimationNum, currNum, totalNum, modifyNum, textObj, obj, readonly(fontName),
    readonly(fontSize), readonly(bold), readonly(lend), _w, _h, isPixelSize, beforeText, defaultSize, op, img_depth,
    displayLibName, readonly(displaySrcLibName), setDisplayLinkName);

void QTextField::construct(const Text& text, double fontSize, unsigned color, double width, bool bold,
    const Text& fontName, const Value& filters, double leading, double pageHeight, bool pixelSize, const Value& record)
{
    isPixelSize = pixelSize;
    textObj = record;
    m_field = make<TextField>();
    m_field->isHtmlText(true);
    addChild(m_field);
    setText(text, fontSize, color, width, bold, fontName, filters, leading, pageHeight);
}

void QTextField::setText(const Text& text, double fontSize, unsigned color, double width, bool bold,
    const Text& fontName, const Value& filters, double leading, double pageHeight)
{
    const int size = toInt32(fontSize);
    // No page is chosen yet, so layOutPages() has the text laid out anew instead of refreshing the
    // old page.
    currPage = -1;
    m_text = text ? text : "";
    m_format.font = fontName ? fontName : Text("Verdana");
    // Odd sizes go up to the next even one: 13 becomes 14, and 14 stays.
    m_format.size = size + (size & 1);
    m_format.color = color;
    m_format.bold = bold;
    // The field's format needs a number, while m_leading keeps NaN for the nodes that show pages
    // and pictures.
    m_format.leading = std::isnan(leading) ? 0 : leading;
    m_leading = leading;
    _w = width;
    _h = pageHeight;
    m_filters = filters;
    flush();
}

void QTextField::dispose()
{
    // Both timers call into this object, so they stop before anything is taken apart.
    m_counting.stop();
    m_choosing.stop();
    if (Config::NowGpu)
        Config::NowGpu->clock->removeTweens(this);
    if (m_rich)
        m_rich->dispose();
    Sprite::dispose();
}

double QTextField::size() const
{
    const Value own = textObj["tf"]["size"];
    return own.isAbsent() ? m_format.size : own.number();
}

// Changes

static bool isCountable(double number)
{
    // NaN isn't equal to itself, so a text that is no number fails here. The limit keeps both ends
    // of the count within the integers that hold them.
    return number == std::trunc(number) && std::abs(number) <= std::numeric_limits<std::int32_t>::max();
}

void QTextField::text(const Text& text)
{
    // A text that is one of the pages chooses that page and leaves m_text alone. Of equal pages
    // the last one is taken.
    for (int page = m_pages ? m_pages->length() : 0; page-- > 0;)
        if (m_pages->at(page) == text)
            return showPage(page);
    m_counting.stop();
    if (text == m_text)
        return;
    const double from = stringToNumber(m_text), to = stringToNumber(text);
    if (!isAnimationNum || !isCountable(from) || !isCountable(to) || from == to)
        return show(text);
    currNum = toInt32(from);
    totalNum = toInt32(to);
    const double way = to - from, tenth = std::trunc(way / 10);
    // From 20 to 57 the way is 37 and a step is 3: twelve steps reach 56 and the thirteenth is cut
    // to 57. From 0 to 5 a tenth would be 0, which would never arrive, so the step is 1.
    modifyNum = toInt32(tenth != 0 ? tenth : way > 0 ? 1 : -1);
    m_countedTo = text;
    m_counting = Device::current().every(20, [this] { count(); });
    pop();
}

void QTextField::count()
{
    // Listeners of the events below may let go of the field, and this keeps it alive until the
    // method is done.
    const Ref<QTextField> kept = this;
    // Added as doubles, since near the limit the sum could leave the range of an integer.
    const double next = static_cast<double>(currNum) + modifyNum;
    const bool isThere = modifyNum > 0 ? next >= totalNum : next <= totalNum;
    if (isThere)
        m_counting.stop();
    currNum = isThere ? totalNum : toInt32(next);
    currPage = -1;
    // The last step shows the text just as it was given, not the number written out again.
    m_text = isThere ? m_countedTo : Value(currNum).toText();
    flush();
    dispatchEventWith(EVENT_UPDATE_NUM);
    dispatchEventWith(EVENT_UPDATE_SIZE);
}

void QTextField::show(const Text& text)
{
    // Two texts that aren't numbers give NaN and so count as different.
    const bool isSame = stringToNumber(m_text) == stringToNumber(text);
    m_text = text ? text : "";
    currPage = -1;
    flush();
    if (!isAnimationNum || isSame)
        return;
    dispatchEventWith(EVENT_UPDATE_NUM);
    dispatchEventWith(EVENT_UPDATE_SIZE);
}

// The field shows its text as if it had shown nothing before. A number that it counts to stays the same.
void QTextField::showAgain() { show(std::exchange(m_text, "")); }

void QTextField::color(unsigned color)
{
    if (color == m_format.color)
        return;
    m_format.color = color;
    showAgain();
}

void QTextField::setBeforeText(const Text& prefix)
{
    beforeText = prefix ? prefix : "";
    showAgain();
}

void QTextField::pop()
{
    if (!Config::NowGpu)
        return;
    const Ref<AnimationClock> clock = Config::NowGpu->clock;
    // Removes what is left of an earlier pop, so that two don't pull at the scale together.
    clock->removeTweens(this);
    const auto scaleTo = [this](double scale, const char* transition) {
        const Ref<Tween> tween = make<Tween>(this, 0.2, transition);
        tween->scaleTo(scale);
        tween->onUpdate = [this] { dispatchEventWith(EVENT_UPDATE_SIZE); };
        return tween;
    };
    const Ref<Tween> growing = scaleTo(1.3, "easeOut");
    // The way back is made only when the growing is complete, so it starts from the scale reached
    // by then.
    growing->onComplete = [clock, scaleTo] { clock->add(scaleTo(1, "easeIn")); };
    clock->add(growing);
}

// Pages

void QTextField::paperArr(const Ref<List>& pages)
{
    const Value reader = rich("HtmlPageGpu");
    reader.call("show", { m_text, _w, _h, m_format.size, m_format.bold, m_format.font, m_format.color, m_leading });
    // Set after the call of "show", so the given pages stand in place of those that it has made.
    reader.set("paperArr", pages);
    m_pages = pages;
    currPage = -1;
    // Leaves 100 milliseconds for a page to be chosen. showPage() stops the timer, and without a
    // choice the first page appears.
    m_choosing = Device::current().after(100, [this] {
        if (currPage < 0)
            showPage(0);
    });
}

void QTextField::showPage(int page)
{
    if (!m_pages || page < 0 || page >= m_pages->length())
        return;
    m_choosing.stop();
    currPage = page;
    rich("HtmlPageGpu").call("showPage", { page });
}

// Layout

void QTextField::flush(bool isUpdateResize)
{
    const bool hasPages = isPixelSize && !std::isnan(_h), hasPictures = isPixelSize && m_text.contains("<img ");
    // The old list has to go, or text() would still compare new texts with its pages.
    if (!hasPages) {
        m_pages = nullptr;
        currPage = -1;
    }
    if (hasPages) {
        layOutPages();
    } else if (hasPictures) {
        layOutPictures();
    } else {
        // The plain field comes back here, after rich() has taken it off for a node that is no
        // longer needed.
        if (const Ref<Sprite> former = std::exchange(m_rich, nullptr))
            former->removeFromParent(true);
        addChild(m_field);
        isPixelSize ? layOutPixels() : layOutClip();
        m_field->filter(filterChain());
    }
    if (isUpdateResize)
        dispatchEventWith(EVENT_UPDATE_SIZE);
}

Ref<Filter> QTextField::filterChain() const
{
    const auto* filters = m_filters.as<List>();
    if (!filters)
        return nullptr;
    const Ref<FilterChain> chain = make<FilterChain>();
    for (const Value& filter : filters->items)
        if (const Ref<Filter> one = filter.as<Filter>())
            chain->addFilter(one);
    return chain;
}

// What shows rich texts stands above this class, and is made by name.
Value QTextField::rich(const char* kind)
{
    // A node of the right kind is kept and shown again; one of the other kind is replaced.
    if (!m_rich || m_rich->objectClass().name != kind) {
        if (m_rich)
            m_rich->removeFromParent(true);
        m_rich = static_cast<Sprite*>(Class::named(kind)->create({}).get());
    }
    m_field->removeFromParent();
    addChild(m_rich);
    return m_rich;
}

void QTextField::layOutPages()
{
    const Value reader = rich("HtmlPageGpu");
    // A page already chosen is only refreshed. At -1 the text is divided anew and the first page
    // becomes the current one.
    if (currPage >= 0) {
        reader.call("flushCurr", {});
        return;
    }
    const Value pages = reader.call("show",
        { m_text, _w, _h, m_format.size, m_format.bold, m_format.font, m_format.color, m_leading, 0, Ref(this) });
    m_pages = pages.as<List>();
    currPage = m_pages ? 0 : -1;
}

void QTextField::layOutPictures()
{
    // The drawer gets this to ask for a new layout, size event included, and whileAlive() ties it
    // to the life of the field.
    const Function reload = whileAlive(this, [this] { flush(true); });
    const Value drawer = rich("ImgTextField");
    drawer.call("show",
        { shown(), m_format.color, m_format.bold, m_format.font, m_format.size, _w, m_leading, filterChain(), reload });
}

void QTextField::layOutClip()
{
    TextFormat format = m_format;
    double width = _w, height = 0;
    bool hugs = true;
    if (textObj.isObject()) {
        const Ref<Map> own = record();
        if (const auto* given = textObj["tf"].as<Map>())
            for (const auto& [key, value] : *given)
                own->set(key, value.isText() && !std::isnan(value.number()) ? Value(value.number()) : value);
        format = TextFormat::fromValue(own);
        width = textObj["w"].number();
        height = textObj["h"].number();
        const Text mode = textObj["autoSize"].text();
        // A given record hugs its text only if it names a mode other than "none". Without a record
        // the field always hugs.
        hugs = mode && mode != "none";
    }
    defaultSize = toInt32(format.size);
    m_field->format(format);
    m_field->autoSize("none");
    m_field->wordWrap(width > 0);
    // NaN stands for no width and becomes 0, for which wrapping is already off.
    m_field->width(std::isnan(width) ? 0 : width);
    m_field->height(std::isnan(height) ? 0 : height);
    m_field->text(shown());
    if (hugs) // A line of its own takes the text's width, several keep that of the box.
        m_field->autoSize(m_field->numLines() > 1 ? "vertical" : "both");
}

void QTextField::layOutPixels()
{
    TextFormat format = m_format;
    const Text text = shown();
    const double wrapWidth = std::isnan(_w) ? 0 : _w;
    if (layOut(text, format, { .width = wrapWidth, .wraps = wrapWidth > 0, .isHtml = true }).lines.size() <= 1) {
        const bool isNumber = !std::isnan(stringToNumber(m_text));
        // Makes the ink of a single line as high as the nominal size: at size 20 with ink 16 high,
        // 400 / 16 gives 25. Fixed samples are measured instead of the text itself, so the size
        // doesn't change with the letters that happen to be in it.
        format.size = std::floor(format.size * format.size / inkOf(isNumber ? "0" : "观亮", format, 0).height);
    }
    defaultSize = toInt32(format.size);
    m_field->format(format);
    m_field->wordWrap(wrapWidth > 0);
    m_field->width(wrapWidth);
    m_field->text(text);
    m_field->autoSize(wrapWidth > 0 ? "vertical" : "both");
    m_ink = inkOf(text, format, wrapWidth);
    // Moves the field so that its ink, not its box, begins at 0, 0. addBounds() relies on this.
    m_field->x(-m_ink.x);
    m_field->y(-m_ink.y);
}

Rectangle QTextField::inkOf(const Text& text, const TextFormat& format, double wrapWidth) const
{
    const TextLayout layout = layOut(text, format, { .width = wrapWidth, .wraps = wrapWidth > 0, .isHtml = true });
    Bounds bounds;
    for (const TextLayout::Glyph& glyph : layout.glyphs) {
        const int size = static_cast<int>(glyph.size * 64);
        const Font::Picture ink = Font::current().draw(
            glyph.code, { .width = size, .height = size, .bold = glyph.bold, .italic = glyph.italic });
        // Characters without ink, such as spaces, don't widen the box.
        if (ink.width > 0)
            bounds.add(Rectangle{ glyph.x + ink.left, glyph.y - ink.top, double(ink.width), double(ink.height) });
    }
    return bounds.rectangle();
}

void QTextField::addBounds(Bounds& bounds, const Matrix& matrix) const
{
    // Only the plain pixel layout keeps m_ink up to date; the other kinds are measured by their
    // children.
    if (!isPixelSize || m_rich)
        return Sprite::addBounds(bounds, matrix);
    if (!m_ink.isEmpty())
        bounds.add(matrix * Rectangle{ 0, 0, m_ink.width, m_ink.height });
}
