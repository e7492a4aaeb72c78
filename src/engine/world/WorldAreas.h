// The part of a world that knows what its scene's clips mark: where sprites are held back, where something happens to
// who comes there, points and displays with a name.
//
// An area is a record that scripts read and write: { zm: the layer's clip, o: the clip's record, x, y, x2, y2, w, h in
// the floor's coordinates, isPush, isAction, line, disable, autoEnable, inD: who is in it }.

#pragma once

#include "display/container.h"

class QMovieClip;
class QWorld;

class WorldAreas {
public:
    static constexpr const char* EVENT_REMOVE_AREA = "removeArea";

    Ref<List> areaBorders = list(); // A map from ids to areas for each layer that has some.

    void addBorderAreaObject(const Value& areas);
    Value getAreaBorderObjectById(const Text& id) const; // The first of the last layer that has it, or null.
    void removeArea(const Value& area);
    bool setAreaState(const Text& id, int type); // 0 switches all areas of the id off. False if there are none.
    void updateBorderObject(const Value& areas = nullptr); // Areas have moved: all persons look where they are.
    // The player's sprite is at x: the area's icon appears, or the area takes touches, while he is in it.
    void checkIco(const Value& area, double x);

protected:
    explicit WorldAreas(QWorld& world) : m_world(world) { }

private:
    QWorld& m_world;
};
