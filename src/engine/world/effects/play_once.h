// For clips that nobody looks after, such as sparks.

#pragma once

#include "engine/movie/QMovieClip.h"

void playOnce(const Ref<QMovieClip>&); // It goes when it has come to its end.
