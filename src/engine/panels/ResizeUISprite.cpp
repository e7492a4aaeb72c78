/*
 * Puts itself in the parent and place of a display object, takes that object as its child, and
 * keeps its first size as the border between clipping and stretching.
 */
#include "engine/panels/ResizeUISprite.h"

REFLECT(ResizeUISprite, QSprite);

void ResizeUISprite::construct(const Ref<DisplayObject>& display)
{
    m_display = display;
    m_width = m_firstWidth = display->width();
    m_height = m_firstHeight = display->height();
    display->parent()->addChild(this);
    x(display->x());
    y(display->y());
    display->x(0);
    display->y(0);
    addChild(display);
}

void ResizeUISprite::width(double value)
{
    const bool isCut = value < m_firstWidth;
    m_width = value;
    // With a first width of 50, a value of 30 clips a picture that stays 50 wide, and 80 lifts the
    // clip and stretches it.
    clipRect(isCut ? Value(Rectangle{ 0, 0, value, m_firstHeight }) : Value(nullptr));
    m_display->width(isCut ? m_firstWidth : value);
}

void ResizeUISprite::height(double value)
{
    const bool isCut = value < m_firstHeight;
    m_height = value;
    clipRect(isCut ? Value(Rectangle{ 0, 0, m_firstWidth, value }) : Value(nullptr));
    m_display->height(isCut ? m_firstHeight : value);
}

void ResizeUISprite::color(unsigned color)
{
    for (const Ref<DisplayObject>& child : children())
        child->color(color);
}
