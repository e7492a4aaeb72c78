// Where a world's camera does something by itself: rectangles of the scene, by their labels, that zoom in on whoever it
// follows while he is there, and others that tell when the view passes their edge.

#pragma once

#include "object/function.h"

#include <vector>

class QWorld;

class CameraPlaces {
public:
    explicit CameraPlaces(QWorld& world) : m_world(world) { }

    void addZone(const Text& label);
    void removeZone(const Text& label);
    void onFollowed(double x); // Whom the camera follows is there now.

    // A listener gets the place, { cameraLabel, retFunArr, x, w, x2, isLeft }, and its value, at each move of the
    // camera beyond the edge.
    void addListener(const Text& label, const Function&, const Value& value);
    void removeListener(const Text& label, const Function&); // Null: all of the place.
    void onCamera(double left, double right);

    void clear();

private:
    struct Zone {
        Text label;
        double left;
        double right;
        double zoom;
    };

    QWorld& m_world;
    std::vector<Zone> m_zones;
    Text m_zone; // The one that zooms now.
    std::vector<Value> m_edges;
};
