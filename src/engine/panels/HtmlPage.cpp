#include "engine/panels/HtmlPage.h"

#include "engine/panels/HtmlImg.h"

REFLECT(HtmlPage, Object, getTextFieldPageArr, cloneTextformat);

RichText::Style HtmlPage::styleOf(double width, double height, double fontSize, bool bold, const Text& fontName,
    unsigned color, double leading, double letterSpacing)
{
    const double own = std::isnan(leading) ? 5 : leading;
    return { .format = { .font = fontName ? fontName : Text("Verdana"),
                 .size = fontSize,
                 .color = color,
                 .bold = bold,
                 .letterSpacing = letterSpacing },
        .width = std::isnan(width) ? 0 : width,
        .gap = own + 5,
        .sizeOf = [=](const Value& picture, double size) { return HtmlImg::sizeOf(picture, width, height, size); } };
}

Ref<List> HtmlPage::getTextFieldPageArr(const Text& text, double width, double height, double fontSize, bool bold,
    const Text& fontName, unsigned color, double leading, double letterSpacing)
{
    return cut(text, styleOf(width, height, fontSize, bold, fontName, color, leading, letterSpacing), height);
}

Ref<List> HtmlPage::cut(const Text& text, const RichText::Style& style, double height)
{
    const Ref<List> pages = list();
    for (const Text& page : layOutRich(text, style).pages(height))
        pages->add(page);
    return pages->length() > 0 ? pages : nullptr;
}
