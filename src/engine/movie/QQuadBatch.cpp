/*
 * Registers the batch and its adding method for reflection.
 */
#include "engine/movie/QQuadBatch.h"

REFLECT(QQuadBatch, MeshBatch, addQuadBatch);
