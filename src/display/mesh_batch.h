// Many images as one node: they cost no tree, and are added anew whenever they change.

#pragma once

#include "display/quad.h"

class MeshBatch : public DisplayObject {
public:
    // The image keeps its own place unless a matrix is given. Its alpha is multiplied by the given one.
    void addImage(const Ref<Image>&, double alpha = 1, const Value& matrix = nullptr);
    void addBatch(const Ref<MeshBatch>&, double alpha = 1, const Value& matrix = nullptr);
    void reset(); // Empties the batch.

    void draw(Painter&) override;
    void addBounds(Bounds&, const Matrix&) const override;

private:
    struct Piece {
        Ref<Texture> texture;
        Rectangle box;
        Matrix matrix;
        unsigned color;
        double alpha;
        bool isSmooth;
    };
    std::vector<Piece> m_pieces;
};

template <>
Class& classOf<MeshBatch>();
