// What the clip of a layer marks: where sprites are held back or told, where they can be hit, the ground's sounds,
// points with a name, and places in which something drifts.

#pragma once

#include "object/map.h"

class Dust;
class QMovieClip;
class QWorld;
template <class T>
class Ref;

class LayerAreas {
public:
    LayerAreas();
    ~LayerAreas();
    bool read(QWorld&, const Ref<QMovieClip>&); // True when something in the clip has to move.
    void place(); // The layer has moved.
    void dispose();
    Ref<Map> all() const { return m_areas; }

private:
    void read(const Value& record);
    void addArea(const Value& record, const Text& id);
    void addFloorSound(const Value& record, const Text& id);
    void addParticles(const Value& record);
    void addDust(const Value& record);
    bool placeArea(const Value& area);

    QWorld* m_world = nullptr;
    Ref<QMovieClip> m_clip;
    Ref<Map> m_areas = record();
    std::vector<Ref<Dust>> m_dust;
    bool m_moves = false;
};
