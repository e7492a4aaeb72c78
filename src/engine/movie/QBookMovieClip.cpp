#include "engine/movie/QBookMovieClip.h"

REFLECT(QBookMovieClip, QMovieClip);
