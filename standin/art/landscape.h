// Outlines that grow from a seed instead of being drawn: mountains, woods and stars. And clouds, to thin shapes out.

#pragma once

#include "path.h"

namespace Landscape {

// The ridge's crest rises up to `relief` above the box' top, with so many great peaks; a smooth one has hills.
Path ridge(const Rectangle& box, double relief, double peaks, int seed, bool isSmooth);
Path forest(const Rectangle& box, int trees, int seed); // Firs that stand on the bottom of the box.
Path stars(const Rectangle& box, int count, double size, int seed);

// How dense the clouds are at a place, from 0 to 1; a cloud is about one unit long. `cover`: how much they hide.
float cloud(double x, double y, int seed, double cover);

} // namespace Landscape
