// The middle of a panel's picture. It grows by stretching, and shrinks by being cut.

#pragma once

#include "engine/movie/QSprite.h"

class ResizeUISprite final : public QSprite {
public:
    void construct(const Ref<DisplayObject>& display); // Takes its place.

    using QSprite::height;
    using QSprite::width;
    double width() const override { return m_width; }
    double height() const override { return m_height; }
    void width(double) override;
    void height(double) override;
    void color(unsigned) override; // Colours all that it holds.

private:
    Ref<DisplayObject> m_display;
    double m_width = 0, m_height = 0;
    double m_firstWidth = 0, m_firstHeight = 0;
};

template <>
Class& classOf<ResizeUISprite>();
