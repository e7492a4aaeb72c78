// A text in an engine clip, or one with a size of its own. A new number is counted up to while the text pops up.

#pragma once

#include "device/timers.h"
#include "display/container.h"
#include "display/text/text_field.h"
#include "engine/movie/IDisplay.h"

#include <limits>

class QTextField final : public Sprite, public IDisplay {
public:
    static constexpr const char* EVENT_UPDATE_NUM = "EVENT_UPDATE_NUM"; // It shows something else.
    static constexpr const char* EVENT_UPDATE_SIZE = "EVENT_UPDATE_SIZE"; // Also while it pops.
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

    Text text() const { return m_text; } // While it counts, what it shows.
    void text(const Text&);
    unsigned color() const override { return m_format.color; }
    void color(unsigned) override; // That of a clip's text stays.
    void setBeforeText(const Text& prefix);
    void setFilter(const Value& filters) { m_filters = filters; } // From the next change on.
    double size() const;
    void flush(bool isUpdateResize = false);

    Text displayLibName() const override { return nullptr; }
    void displayLibName(const Text&) override { }
    void addBounds(Bounds&, const Matrix&) const override;

    bool isAnimationNum = true; // It counts.
    Value obj; // For whoever uses it.

private:
    void show(const Text&);
    void showAgain();
    void countTo(const Text&, int number);
    void pop();
    void layOutClip();
    void layOutPixels();
    Rectangle inkOf(const Text&, const TextFormat&, double wrapWidth) const;

    Text m_text = "";
    Text m_prefix = "";
    TextFormat m_format;
    double m_wrapWidth = none;
    Value m_filters;
    Value m_record;
    bool m_isPixelSize = true;
    Rectangle m_ink; // Its size, when that is the ink's.
    Ref<TextField> m_field;
    Timer m_counting;
};

template <>
Class& classOf<QTextField>();
