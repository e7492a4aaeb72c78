// A text of an atlas library.

#pragma once

#include "display/text/text_field.h"

class SwfTextfield : public TextField {
public:
    void construct(int width, int height, const Text& text = "", const TextFormat& format = {})
    {
        TextField::construct(width, height, text, format);
        touchable(false);
        changed = false;
    }

    Text text() const override { return TextField::text(); }
    void text(const Text& text) override
    {
        changed = true;
        TextField::text(text);
    }
    void dispose() override
    {
        isCleared = true;
        TextField::dispose();
    }

    Text swfName;
    bool changed = false; // True once a text was assigned: a clip's frames then leave it alone.
    bool isCleared = false;
};

template <>
Class& classOf<SwfTextfield>();
