// What plays like a clip of an atlas library: such a clip, or the adapter of an engine clip. Frames count from 0.

#pragma once

#include "object/function.h"

class ISwfClip {
public:
    virtual ~ISwfClip() = default;
    virtual void play(bool rePlayChildMovie = true) = 0;
    virtual void stop(bool stopChild = false) = 0;
    virtual void gotoAndStop(const Value& frame, bool stopChild = false) = 0;
    virtual void gotoAndPlay(const Value& frame, bool rePlayChildMovie = false) = 0;
    virtual int currentFrame() const = 0;
    virtual int totalFrames() const = 0;
    virtual void hearEvents(const Value& callback) = 0; // Hears the events that its frames or its skeleton tell.

    bool loop = true;
    Function completeFunction; // Called at the clip's end; by a library's clip only once, with itself.
};
