// A clip whose name begins with "qbook". Its pages lie as they were drawn: nothing turns them yet.

#pragma once

#include "engine/movie/QMovieClip.h"

class QBookMovieClip final : public QMovieClip { };

template <>
Class& classOf<QBookMovieClip>();
