// Elements that show only what a hand has swept, clockwise from twelve: a picture, or anything else behind such a mask.

#pragma once

#include "display/pie.h"
#include "engine/movie/QMovieClip.h"

class IQuadSection : public IDisplay {
public:
    virtual double ratio() const = 0; // 0: nothing, 1: all.
    virtual void ratio(double) = 0;
};

class QQuadSection final : public Pie, public IQuadSection {
public:
    void construct(double width, double height, unsigned color = 0xFFFFFF);
    double ratio() const override { return Pie::ratio(); }
    void ratio(double value) override { Pie::ratio(value); }
};

class QQuadSectionMovieClip final : public Sprite, public IQuadSection {
public:
    void construct(const Ref<DisplayObject>& element); // Takes its place.

    double ratio() const override { return m_pie->ratio(); }
    void ratio(double value) override { m_pie->ratio(value); }
    unsigned color() const override { return m_element->color(); }
    void color(unsigned value) override { m_element->color(value); }
    Ref<Texture> texture() const; // Null unless the element is a picture.
    void texture(const Ref<Texture>&);

    Ref<QMovieClip> mc; // The element, if it is a clip.

private:
    Ref<DisplayObject> m_element;
    Ref<QQuadSection> m_pie;
};

template <>
Class& classOf<QQuadSection>();
template <>
Class& classOf<QQuadSectionMovieClip>();
