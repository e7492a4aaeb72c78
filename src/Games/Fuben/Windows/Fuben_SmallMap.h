// The map as far as the party has seen it: small in a corner of the screen, or large over it after a tap.

#pragma once

#include "Games/Fuben/Map/Square.h"
#include "assets/atlas/SwfSprite.h"
#include "ui/MyView/MyMouseEventGpu.h"

#include <map>

class MAP_Square;
class MySlideMC;

class Fuben_SmallMap final : public Object {
public:
    Fuben_SmallMap();
    ~Fuben_SmallMap() override;
    void construct(const Ref<SwfSprite>& holder, const Ref<MAP_Square>& map); // The map is as large as the holder.
    void destroyF();

    void visible(bool);
    void enterF(); // Once a frame. Costs nothing while nobody sees it.
    static bool canShow(const Value& map, const Square&); // True: one can stand there, or its thing shows the way.

private:
    void onTap();
    void open();
    void close();
    void showSeen();
    void showParty();
    Point centred() const; // The map's place when the party is in the middle.

    static constexpr int wone = 15; // The size of a square in units.

    Ref<SwfSprite> m_holder;
    Point m_size;
    Ref<MAP_Square> m_map;
    Ref<Sprite> m_layer;
    Ref<SwfSprite> m_party;
    Text m_direction;
    std::map<Square, Ref<DisplayObject>> m_hidden; // Squares that the party has not seen.
    Ref<MyMouseEventGpu> m_touch;

    Ref<SwfSprite> m_large; // The large map while it is open.
    Ref<MySlideMC> m_slide;
    Ref<MyMouseEventGpu> m_largeTouch;
};

template <>
Class& classOf<Fuben_SmallMap>();
