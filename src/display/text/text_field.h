// Texts on the display. One that does not change is laid out once.

#pragma once

#include "display/display_object.h"
#include "display/text/layout.h"

class TextField : public DisplayObject {
public:
    void construct(double width = 0, double height = 0, const Text& text = "", const TextFormat& format = {});

    virtual Text text() const { return m_text; } // The text as it was written, with its tags.
    virtual void text(const Text&);
    virtual bool isHtmlText() const { return m_box.isHtml; } // See TextBox.
    virtual void isHtmlText(bool);
    virtual bool autoScale() const { return m_box.shrinks; } // Makes the text smaller until it fits into the box.
    virtual void autoScale(bool);
    // "none", "horizontal" (the text stays on its lines), "vertical" or "both": the box takes the size of the text.
    virtual Text autoSize() const;
    virtual void autoSize(const Text&);
    virtual bool wordWrap() const { return m_box.wraps; }
    virtual void wordWrap(bool);
    virtual const TextFormat& format() const { return m_format; }
    virtual void format(const TextFormat&);
    unsigned color() const override { return m_format.color; } // The format's colour.
    void color(unsigned) override;

    // A written size is that of the box; the text is not scaled to it.
    void width(double) override;
    void height(double) override;
    using DisplayObject::height;
    using DisplayObject::width;

    double textWidth() const { return layout().width; }
    double textHeight() const { return layout().height; }
    int numLines() const { return static_cast<int>(layout().lines.size()); }

    void draw(Painter&) override;
    void addBounds(Bounds&, const Matrix&) const override; // The bounds of the box.

protected:
    virtual TextLayout layOut() const; // Called again when something that it depends on has changed.
    const TextLayout& layout() const;
    void changed(); // The layout no longer holds.
    TextBox textBox() const; // What the text is laid out in.
    Rectangle box() const;

private:
    template <class T>
    void change(T& property, const T& value);

    Text m_text = "";
    TextFormat m_format;
    TextBox m_box;
    bool m_hugsWidth = false;
    bool m_hugsHeight = false;
    mutable TextLayout m_layout;
    mutable bool m_isLaidOut = false;
};

template <>
Class& classOf<TextField>();
