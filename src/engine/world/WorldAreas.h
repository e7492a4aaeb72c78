// The part of a world that knows what its scene's clips mark: where sprites are held back, where something happens to
// who comes there, points and displays with a name.
//
// An area is a record that scripts read and write: { zm: the layer's clip, o: the clip's record, x, y, x2, y2, w, h in
// the floor's coordinates, isPush, isAction, line, disable, autoEnable, inD: who is in it }.

#pragma once

#include "display/container.h"

#include <map>

class QMovieClip;
class QWorld;

class WorldAreas {
public:
    static constexpr const char* EVENT_REMOVE_AREA = "removeArea";

    Ref<List> areaBorders = list(); // A map from ids to areas for each layer that has some.
    void addBorderAreaObject(const Ref<Map>& areas);
    Value getAreaBorderObjectById(const Text& id) const; // The first of the last layer that has it, or null.
    void removeArea(const Value& area);
    bool setAreaState(const Text& id, int type); // 0 switches all areas of the id off. False if there are none.
    void updateBorderObject(const Value& areas = nullptr); // Areas have changed: all persons look where they are.
    // The player's sprite is at x: while he is in the area its icon shows, and it takes touches.
    void checkIco(const Value& area, double x);
    Text placeToTouch(double x) const; // The name of an area that takes a touch there, at any height, or null.

    // What has a name. Null, if it is not there.
    void addBgAreaPoint(const Ref<QMovieClip>& clip, const Value& area, const Text& name);
    Value getBgAreaPoint(const Text& name) const; // The middle of that area, on the stage.
    void addDisplayName(const Ref<DisplayObject>&);
    Ref<DisplayObject> getDisplayByName(const Text& name) const;
    void addBackageFlatten(const Ref<QMovieClip>& clip); // A clip that stands still.
    Ref<QMovieClip> getBackageFlatten(const Text& name) const;

protected:
    explicit WorldAreas(QWorld&);
    ~WorldAreas();
    void leaveClosedAreas(); // A gate that closes lets nobody through, whoever stands in it.
    void clearAreas();

private:
    struct Entered { // An area in which the player's sprite is, and where it takes touches.
        Value area;
        Text name;
        double left;
        double right;
    };
    void enter(const Value& area);
    void leave(const Value& area);
    Ref<QMovieClip> iconOf(const Value& area, const Text& id);
    static void fade(const Ref<QMovieClip>& icon, double alpha);

    struct NamedPoint {
        Ref<QMovieClip> clip;
        Value area;
    };

    QWorld& m_world;
    std::vector<Entered> m_entered;
    std::vector<Ref<QMovieClip>> m_icons;
    std::map<std::string, NamedPoint> m_points;
    std::map<std::string, Ref<DisplayObject>> m_displays;
    std::vector<Ref<QMovieClip>> m_still;
};
