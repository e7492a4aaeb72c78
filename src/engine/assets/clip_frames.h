// The frames of an engine clip. A library holds them as layers of keyframes; clips play them as one record a frame.

#pragma once

#include "display/geometry.h"

// Expands a clip in place, once: `frameLayer` replaces `layers`. What is in `areaObject` and `scriptObj` is there in
// each frame that it covers. Throws an Error for what would fill the memory; gives the number of records that it made.
int expandClip(const Value& clip);

// What a layer shows so many frames after a keyframe: the keyframe itself while nothing changes, else a record with the
// new `matrix`, the alpha `al` and the `keyframe`.
Value frameAfter(const Value& keyframe, int frames);

Matrix matrixOf(const Value& entry);

constexpr int mostFrames = 100000; // The limit for a clip, a label or a span. More are no animation.
constexpr int mostEntries = 1000000; // The limit for all frames of a library together.
int countOf(const Value& number); // Gives 0 to `mostFrames`; throws an Error for more.
