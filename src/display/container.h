// Objects that hold others. Later children lie on top.

#pragma once

#include "display/display_object.h"

#include <span>

class Container : public DisplayObject {
public:
    ~Container() override;

    virtual int numChildren() const { return static_cast<int>(m_children.size()); }
    virtual Ref<DisplayObject> addChild(const Ref<DisplayObject>&); // Puts it on top, even when it is there already.
    virtual Ref<DisplayObject> addChildAt(const Ref<DisplayObject>&, int index);
    virtual Ref<DisplayObject> removeChild(const Ref<DisplayObject>&, bool dispose = false); // Null if it isn't there.
    virtual Ref<DisplayObject> removeChildAt(int index, bool dispose = false);
    virtual void removeChildren(int first = 0, int last = -1, bool dispose = false);
    virtual Ref<DisplayObject> getChildAt(int index) const; // Null outside.
    virtual Ref<DisplayObject> getChildByName(const Text& name) const; // The first; null if there is none.
    virtual int getChildIndex(const Ref<DisplayObject>&) const; // -1 if it isn't there.
    virtual void setChildIndex(const Ref<DisplayObject>&, int index);
    void swapChildren(const Ref<DisplayObject>&, const Ref<DisplayObject>&);
    void sortChildren(const Function& order); // Negative: the first argument lies below the second.
    bool contains(const DisplayObject*) const;
    void dispose() override; // Disposes of all that it holds, too.

    // The whole list at once, without events: for clips, which change it on each frame, and for sorting by depth.
    void setChildren(std::span<const Ref<DisplayObject>>);
    const std::vector<Ref<DisplayObject>>& children() const { return m_children; }

    DisplayObject* hitTest(const Point& local) override;
    void draw(Painter&) override;
    void addBounds(Bounds&, const Matrix&) const override;

    bool touchGroup = false; // Touches reach the container instead of its children.

private:
    void put(const Ref<DisplayObject>&, int index);
    static void announce(DisplayObject&, bool isAdded);

    std::vector<Ref<DisplayObject>> m_children;
};

class Sprite : public Container { };

template <>
Class& classOf<Container>();
template <>
Class& classOf<Sprite>();
