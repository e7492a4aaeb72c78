// What plays by frames and labels: a clip of frames, or a skeleton. Frames count from 0.

#pragma once

#include "object/class.h"

class IMovieDisplay {
public:
    virtual ~IMovieDisplay() = default;

    virtual void play() = 0;
    virtual void stop() = 0;
    virtual bool isPlay() const = 0;
    virtual void gotoAndPlay(int frame) = 0;
    virtual void gotoAndStop(int frame) = 0;
    virtual void nextFrame() = 0;
    virtual void prevFrame() = 0;
    virtual int currentFrame() const = 0;
    virtual int totalFrame() const = 0;

    // Gives the label's record: `label`, `begin`, `end` (the first frame behind it), `timeScale`. Null if it has
    // none. What the flag of the second one means is up to the class.
    virtual Value gotoAndStopLabel(const Text& label) = 0;
    virtual Value gotoAndPlayLabel(const Text& label, bool flag, bool reverse) = 0;
    virtual Value getLabelObj(const Text& label) = 0;
    virtual Value getLabels() = 0;
    virtual Text getCurrLabel() const = 0;
    virtual Value getCurrLabelObj() const = 0;

    virtual void turnDirection() = 0;
    virtual Text mcName() const = 0;
};
