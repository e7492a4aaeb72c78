/*
 * Builds text fields, plain ones or MyTextfield, from loose arguments and restyles those that
 * exist. Both makers send their arguments through formatOf, which turns them into a TextFormat.
 * The two alignment setters use the same word lookups as formatOf, so a word means the same in
 * each of them. Nothing is kept between calls.
 */
#include "ui/Tools/Tool_Textfield.h"

#include "ui/MyView/MyTextfield.h"

REFLECT(Tool_Textfield, Object, newTextfield, newMyTextfield, onChangeV_UpDown, onChangeA_LeftRight, copyTextfield,
    changeTextColor);

static TextFormat::VerticalAlign verticalOf(const Text& word)
{
    // The Chinese and the English word both count; any other, a misspelt one included, ends in the
    // centre without a notice.
    return word == "上" || word == "top"   ? TextFormat::VerticalAlign::Top
        : word == "下" || word == "bottom" ? TextFormat::VerticalAlign::Bottom
                                           : TextFormat::VerticalAlign::Center;
}

static TextFormat::Align horizontalOf(const Text& word)
{
    return word == "左" || word == "left" ? TextFormat::Align::Left
        : word == "右" || word == "right" ? TextFormat::Align::Right
                                          : TextFormat::Align::Center;
}

static TextFormat formatOf(
    const Text& font, double size, int color, const Text& vertical, const Text& horizontal, bool italic, bool bold)
{
    TextFormat format;
    if (font)
        format.font = font;
    // A negative size counts as not given, too, and the format keeps its default.
    if (size > 0)
        format.size = size;
    // Black as 0 cannot be asked for here, since 0 means not given; changeTextColor passes it on
    // as it is.
    if (color > 0)
        format.color = static_cast<unsigned>(color);
    format.verticalAlign = verticalOf(vertical);
    format.align = horizontalOf(horizontal);
    format.italic = italic;
    format.bold = bold;
    return format;
}

Ref<TextField> Tool_Textfield::newTextfield(double width, double height, const Text& text, const Text& font,
    double size, int color, const Text& vertical, const Text& horizontal, bool italic, bool bold)
{
    return make<TextField>(width, height, text, formatOf(font, size, color, vertical, horizontal, italic, bold));
}

Ref<MyTextfield> Tool_Textfield::newMyTextfield(double width, double height, const Text& text, const Text& font,
    double size, int color, const Text& vertical, const Text& horizontal, bool italic, bool bold)
{
    return make<MyTextfield>(width, height, text, formatOf(font, size, color, vertical, horizontal, italic, bold));
}

void Tool_Textfield::onChangeV_UpDown(const Ref<TextField>& field, const Text& word)
{
    // Changes a local copy, so that font, size and the other alignment go back to the field as
    // they were.
    TextFormat format = field->format();
    format.verticalAlign = verticalOf(word);
    field->format(format);
}

void Tool_Textfield::onChangeA_LeftRight(const Ref<TextField>& field, const Text& word)
{
    TextFormat format = field->format();
    format.align = horizontalOf(word);
    field->format(format);
}

Ref<TextField> Tool_Textfield::copyTextfield(const Ref<TextField>& field)
{
    // Only what is named from here on goes along; the place and the name of the field do not.
    const Ref<TextField> copy = make<TextField>(field->width(), field->height(), field->text(), field->format());
    copy->isHtmlText(field->isHtmlText());
    copy->autoScale(field->autoScale());
    copy->autoSize(field->autoSize());
    return copy;
}
