// The text of most screens. It starts at the top of its box, whatever its vertical alignment, and never shrinks.

#pragma once

#include "display/text/text_field.h"

class MyTextfield final : public TextField {
public:
    void destroyF();

    // On, as at first: the text stays on its line and may run beyond the box. Off: it is cut there, or goes on in the
    // next line with `wordWrap`. Counts from the next text or format on.
    bool autoScale() const override { return m_staysOnLine; }
    void autoScale(bool) override;

    Text lastText() const { return text(); }
    double nowWidth() const { return layout().lines.back().width; } // The last line's width.

private:
    TextLayout layOut() const override;

    bool m_staysOnLine = true;
};

template <>
Class& classOf<MyTextfield>();
