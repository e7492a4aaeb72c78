// A moving detail of the town, such as a building's smoke.

#pragma once

#include "display/container.h"

class SwfMovieClip;

class Town_City_build final : public Object {
public:
    void construct(const Ref<DisplayObject>& child); // The child loops, if it is a clip.
    void destroyF();

    void onClickF(); // Plays "点击" once, and then goes on with "待机".

private:
    Ref<SwfMovieClip> m_clip;
};

template <>
Class& classOf<Town_City_build>();
