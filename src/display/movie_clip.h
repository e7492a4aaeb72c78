// A clip of the classic list. It plays by itself, one frame with each of the device's, and begins anew at its end.
// Frames count from 1.
//
// One with drawings of its own says in `totalFrames` how many there are and shows them in `showFrame`; all others show
// one child in each frame. The first frame shows with the next one of the device, unless it is asked for.

#pragma once

#include "display/container.h"

class MovieClip : public Sprite {
public:
    void construct() { play(); }

    void play();
    void stop();
    void gotoAndPlay(int frame);
    void gotoAndStop(int frame);
    int currentFrame() const { return std::max(m_frame, 1); }
    virtual int totalFrames() const { return std::max(numChildren(), 1); }
    void addFrameScript(int frame, const Function& action); // Called whenever the frame shows. Null takes it away.

protected:
    virtual void showFrame(int frame);

private:
    void onEnterFrame();

    int m_frame = 0; // Before the first one shows.
    std::vector<std::pair<int, Function>> m_actions;
};

template <>
Class& classOf<MovieClip>();
