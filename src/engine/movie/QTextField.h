// A text in an engine clip, or one with a size of its own. A new number is counted up to while the text pops up.

#pragma once

#include "device/timers.h"
#include "display/container.h"
#include "display/text/text_field.h"
#include "engine/movie/IDisplay.h"

#include <limits>

class QTextField final : public Sprite, public IDisplay {
public:
    static constexpr const char* EVENT_UPDATE_NUM = "EVENT_UPDATE_NUM"; // The text shows something else.
    static constexpr const char* EVENT_UPDATE_SIZE = "EVENT_UPDATE_SIZE"; // The size changes, also while it pops.
    static constexpr double none = std::numeric_limits<double>::quiet_NaN();

    // Without `width` it is as long as the text. One with `isPixelSize` is as large as its ink, and a line of it as
    // high as the font size says. `record` is the text of a clip, which has a box and a format of its own.
    void construct(const Text& text = "", double fontSize = 12, unsigned color = 0, double width = none,
        bool bold = false, const Text& fontName = nullptr, const Value& filters = nullptr, double leading = none,
        double pageHeight = none, bool isPixelSize = true, const Value& record = nullptr);
    void setText(const Text& text, double fontSize, unsigned color = 0, double width = none, bool bold = false,
        const Text& fontName = nullptr, const Value& filters = nullptr, double leading = none,
        double pageHeight = none);
    void dispose() override;

    Text text() const { return m_text; } // What it shows, while it counts.
    void text(const Text&);
    unsigned color() const override { return m_format.color; }
    void color(unsigned) override; // A clip's text keeps its colour.
    Text setBeforeText() const { return beforeText; } // Written, it stands in front of the text.
    void setBeforeText(const Text& prefix);
    void setFilter(const Value& filters) { m_filters = filters; } // The next change applies them.
    double size() const;
    void flush(bool isUpdateResize = false);

    // A text of pixel size with a page height is a rich text, of which it shows a page at a time. Its text becomes a
    // page's text to show that one.
    Ref<List> paperArr() const { return m_pages; }
    void paperArr(const Ref<List>&); // Shows the first one soon, unless another is chosen by then.
    void showPage(int page);
    int currPage = -1;

    Text displayLibName() const override { return nullptr; }
    void displayLibName(const Text&) override { }
    void addBounds(Bounds&, const Matrix&) const override;

    bool isAnimationNum = true; // True: it counts up to a new number.
    int currNum = 0; // The number that it shows while it counts, the one to reach, and the step.
    int totalNum = 0;
    int modifyNum = 0;
    Value textObj = nullptr; // The record of a clip's text.
    Value obj; // Free for whoever uses the text.

    // The values that were given; setText() changes them.
    Text fontName() const { return m_format.font; }
    double fontSize() const { return m_format.size; }
    bool bold() const { return m_format.bold; }
    double lend() const { return m_leading; } // The space between lines. Not a number for none, like the next two.
    double _w = none; // The width at which it wraps.
    double _h = none; // The height of a page.
    bool isPixelSize = true;
    Text beforeText = "";
    int defaultSize = 0; // The size of its letters as they were last laid out.

private:
    void show(const Text&);
    void showAgain();
    void count();
    void pop();
    void layOutClip();
    void layOutPixels();
    void layOutPages();
    void layOutPictures();
    Value rich(const char* kind);
    Ref<class Filter> filterChain() const;
    Rectangle inkOf(const Text&, const TextFormat&, double wrapWidth) const;
    Text shown() const { return beforeText + m_text; }

    Text m_text = "";
    TextFormat m_format;
    double m_leading = none;
    Value m_filters;
    Rectangle m_ink; // The ink's box, when that gives the size.
    Ref<TextField> m_field;
    Ref<Sprite> m_rich; // Shows its pages, or the pictures between its words, in the field's place.
    Text m_countedTo; // What it shows at the end.
    Timer m_counting;
    Ref<List> m_pages;
    Timer m_choosing;
};

template <>
Class& classOf<QTextField>();
