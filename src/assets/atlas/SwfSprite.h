// A container that an atlas library built. Controls are made touchable by those who wire them.

#pragma once

#include "display/container.h"

class SwfImage;
class SwfMovieClip;
class SwfScale9Image;
class TextField;

class SwfSprite : public Sprite {
public:
    void construct() { touchable(false); }

    // The direct child of that name, if it is of that kind.
    Ref<TextField> getTextField(const Text& name) const;
    Ref<SwfMovieClip> getMovie(const Text& name) const;
    Ref<SwfSprite> getSprite(const Text& name) const;
    Ref<SwfImage> getImage(const Text& name) const;
    Ref<SwfScale9Image> getScale9Image(const Text& name) const;

    unsigned color() const override { return _color; }
    void color(unsigned) override; // Tints the images below.

    // Quick changes of the children, without events: clips make them on each frame.
    void addQuickChild(const Ref<DisplayObject>& child);
    void removeQuickChild(const Ref<DisplayObject>& child);
    void clearChild(bool dispose = false);

    void setSpriteData(const Value& record); // The metadata lie in its first entry.
    void setMetaData(const Value& record); // Sets up hit area, masks and wave filters.

    // There are no components; screens that the server sends may ask for one all the same.
    void addComponent(const Value&) { }
    Value getComponent(const Text&) const { return nullptr; }

    // A sprite with a hit area is hit itself, and the record is read at each test: it may change.
    DisplayObject* hitTest(const Point& local) override;

    Text swfName; // The library's name.
    Value spriteData; // All sprites of the symbol share this and `metaData`.
    Value metaData;

protected:
    static void setDisplayColor(DisplayObject& display, unsigned color);

    unsigned _color = 0;

private:
    void mask(const Text& masked, const Text& mask);

    int hit_半径 = 0;
    int hit_半径half = 0;
    int hit_半径2 = 0;
};

// The metadata of a symbol's record: its first entry, unless that is a child. Null if it has none.
Value metaDataOf(const Value& record);

template <>
Class& classOf<SwfSprite>();
