// Shows a page of a rich text at a time.

#pragma once

#include "display/container.h"
#include "engine/panels/rich_text.h"

class HtmlPageGpu final : public Sprite {
public:
    // Cuts the text into pages and gives them. With a root, page 0 is shown there.
    Ref<List> show(const Text& text, double width, double height, double fontSize, bool bold = false,
        const Text& fontName = nullptr, unsigned color = 0, double leading = 5, double letterSpacing = 0,
        const Ref<Sprite>& root = nullptr);
    Ref<List> paperArr() const { return m_pages; }
    void paperArr(const Ref<List>& pages); // Shows these instead. None is chosen then.
    void showPage(int page);
    void flushCurr(); // Lays the page out again.
    void clear(); // Shows nothing, and leaves its parent.
    void clearContent() { removeChildren(0, -1, true); }

    int currPage = -1; // -1: none.
    Text currHTML;

private:
    Ref<List> m_pages;
    RichText::Style m_style;
    Point m_size; // A page's
};

template <>
Class& classOf<HtmlPageGpu>();
