// A text with pictures between the words, which are clips of engine libraries. Until a library is there, a grey box
// stands for its picture.
//
// A library is loaded once for all such texts, and goes with the last one that uses it. One that was there before
// stays.

#pragma once

#include "display/container.h"
#include "engine/panels/rich_text.h"

class Filter;

class ImgTextField final : public Sprite {
public:
    ~ImgTextField() override;
    // `reload` is called once all missing libraries have come, or failed: the text should be shown again.
    void show(const Text& text, unsigned color, bool bold, const Text& fontName, double fontSize, double width,
        double leading, const Ref<Filter>& filters, const Function& reload);
    void clearContent() { removeChildren(0, -1, true); }
    void dispose() override;

    void flush() { Function(m_reload).call({}); }

private:
    Ref<DisplayObject> newPicture(const Value& picture, double fontSize, double lineWidth);

    Function m_reload;
};

template <>
Class& classOf<ImgTextField>();
