#include "display/text/text_field.h"

#include "display/filter.h"
#include "display/text/glyph_pages.h"

REFLECT(TextField, DisplayObject, text, isHtmlText, autoScale, autoSize, wordWrap, format, readonly(textWidth),
    readonly(textHeight), readonly(numLines));

void TextField::construct(double width, double height, const Text& text, const TextFormat& format)
{
    m_box.width = width;
    m_box.height = height;
    m_format = format;
    this->text(text);
}

void TextField::changed()
{
    m_isLaidOut = false;
    if (const Ref<Filter> filter = this->filter())
        filter->clearCache();
    requireRedraw();
}

template <class T>
void TextField::change(T& property, const T& value)
{
    if (property == value)
        return;
    property = value;
    changed();
}

void TextField::text(const Text& text) { change(m_text, text ? text : Text("")); }
void TextField::isHtmlText(bool value) { change(m_box.isHtml, value); }
void TextField::autoScale(bool value) { change(m_box.shrinks, value); }
void TextField::wordWrap(bool value) { change(m_box.wraps, value); }
void TextField::format(const TextFormat& format) { change(m_format, format); }
void TextField::color(unsigned color) { change(m_format.color, color & 0xFFFFFF); }

Text TextField::autoSize() const
{
    return m_hugsWidth ? m_hugsHeight ? "both" : "horizontal" : m_hugsHeight ? "vertical" : "none";
}

void TextField::autoSize(const Text& mode)
{
    const bool isBoth = mode == "both";
    if (!isBoth && mode != "horizontal" && mode != "vertical" && mode != "none")
        throw Error("a text field can't take its size from \"" + mode.string() + "\"");
    change(m_hugsWidth, isBoth || mode == "horizontal");
    change(m_hugsHeight, isBoth || mode == "vertical");
}

void TextField::width(double value)
{
    if (const double scale = std::abs(DisplayObject::scaleX()); scale > 0 && value >= 0)
        change(m_box.width, value / scale);
}

void TextField::height(double value)
{
    if (const double scale = std::abs(DisplayObject::scaleY()); scale > 0 && value >= 0)
        change(m_box.height, value / scale);
}

TextBox TextField::textBox() const
{
    TextBox box = m_box;
    if (m_hugsWidth)
        box.width = 0;
    if (m_hugsHeight)
        box.height = 0;
    return box;
}

TextLayout TextField::layOut() const { return ::layOut(m_text, m_format, textBox()); }

const TextLayout& TextField::layout() const
{
    if (!m_isLaidOut)
        m_layout = layOut();
    m_isLaidOut = true;
    return m_layout;
}

Rectangle TextField::box() const
{
    return { 0, 0, m_hugsWidth ? layout().width : m_box.width, m_hugsHeight ? layout().height : m_box.height };
}

void TextField::addBounds(Bounds& bounds, const Matrix& matrix) const { bounds.add(matrix * box()); }

void TextField::draw(Painter& painter)
{
    if (!layout().glyphs.empty())
        GlyphPages::current().draw(painter, layout());
}
