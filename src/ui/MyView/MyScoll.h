// Shows where a list stands: a thumb as long as the share that can be seen, on a track. Its list moves it.
//
// Its sprite has the track "_区域" and the thumb "_滑块", which holds the stretched "_back" and may hold
// a grip, "_up".

#pragma once

#include "display/container.h"

class MyScoll final : public Sprite {
public:
    void construct(const Ref<Container>& bar); // Takes its place there. It stays hidden until there is a way to go.
    void destroyF() { dispose(); }

    void init(double distance, double extent); // `distance`: how far the list can go. `extent`: how much shows.
    void changeNow(double position); // Beyond the ends, the track cuts the thumb.
    void autoRemove(); // Makes it go when it leaves the stage.

private:
    Ref<Container> m_thumb;
    Ref<DisplayObject> m_back;
    Ref<DisplayObject> m_grip;
    double m_track = 0; // The track's length.
    double m_shortest = 0; // The thumb's length as it was drawn.
    double m_travel = 0;
    double m_distance = 0;
};

template <>
Class& classOf<MyScoll>();
