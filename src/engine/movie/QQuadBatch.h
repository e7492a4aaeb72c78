// Many images in one node that takes no touches.

#pragma once

#include "display/mesh_batch.h"

class QQuadBatch final : public MeshBatch {
public:
    void construct() { touchable(false); }
    void addQuadBatch(const Ref<MeshBatch>& batch, double alpha = 1, const Value& matrix = nullptr)
    {
        addBatch(batch, alpha, matrix);
    }
};

template <>
Class& classOf<QQuadBatch>();
