#include "engine/book/QBookMovieClip.h"

REFLECT(QBookMovieClip, QMovieClip);
