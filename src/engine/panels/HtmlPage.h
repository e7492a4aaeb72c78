// Cuts a rich text into pages. rich_text.h has the mark-up.

#pragma once

#include "engine/panels/rich_text.h"

class HtmlPage final : public Object {
public:
    // The pages' texts, for a box of that size; null for a text without words and pictures.
    Ref<List> getTextFieldPageArr(const Text& text, double width, double height, double fontSize, bool bold = false,
        const Text& fontName = nullptr, unsigned color = 0, double leading = 5, double letterSpacing = 0);
    static Value cloneTextformat(const Value& format) { return TextFormat::fromValue(format).toValue(); }

    // How such a text is laid out, also when a page of it is shown.
    static RichText::Style styleOf(double width, double height, double fontSize, bool bold, const Text& fontName,
        unsigned color, double leading, double letterSpacing);
    static Ref<List> cut(const Text& text, const RichText::Style&, double height);
};

template <>
Class& classOf<HtmlPage>();
