#include "display/geometry.h"

// Scripts see points and rectangles as records, and so they make them: new Rectangle(0, 0, 10, 10).
template <class T, double T::*... Fields>
static Ref<Object> newRecord(Arguments given)
{
    T made;
    std::size_t index = 0;
    (..., (made.*Fields = index < given.size() ? given[index].number() : 0, ++index));
    return made.toValue().object();
}

[[maybe_unused]] static ClassRecord point(
    "Point", classOf<Object>(), std::span<const Member>(), newRecord<Point, &Point::x, &Point::y>);
[[maybe_unused]] static ClassRecord rectangle("Rectangle", classOf<Object>(), std::span<const Member>(),
    newRecord<Rectangle, &Rectangle::x, &Rectangle::y, &Rectangle::width, &Rectangle::height>);
