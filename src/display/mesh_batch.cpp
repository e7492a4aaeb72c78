#include "display/mesh_batch.h"

#include "display/painter.h"

REFLECT(MeshBatch, DisplayObject, addImage, addBatch, reset);

static Matrix placeOf(const DisplayObject& object, const Value& matrix)
{
    return matrix.isAbsent() ? object.matrix() : Matrix::fromValue(matrix);
}

void MeshBatch::addImage(const Ref<Image>& image, double alpha, const Value& matrix)
{
    if (!image->texture()) // An image without a texture shows nothing.
        return;
    m_pieces.push_back({ image->texture(), image->box(), placeOf(*image, matrix), image->color(),
        image->alpha() * alpha, image->textureSmoothing() != "none" });
    requireRedraw();
}

void MeshBatch::addBatch(const Ref<MeshBatch>& batch, double alpha, const Value& matrix)
{
    const Matrix place = placeOf(*batch, matrix);
    const std::vector<Piece> pieces = batch->m_pieces; // The batch may be added to itself.
    for (Piece piece : pieces) {
        piece.matrix = place * piece.matrix;
        piece.alpha *= batch->alpha() * alpha;
        m_pieces.push_back(std::move(piece));
    }
    requireRedraw();
}

void MeshBatch::reset()
{
    m_pieces.clear();
    requireRedraw();
}

void MeshBatch::draw(Painter& painter)
{
    const Matrix outer = painter.state.matrix;
    for (const Piece& piece : m_pieces) {
        painter.state.matrix = outer * piece.matrix;
        painter.box(piece.box,
            { .texture = piece.texture.get(), .color = piece.color, .alpha = piece.alpha, .isSmooth = piece.isSmooth });
    }
    painter.state.matrix = outer;
}

void MeshBatch::addBounds(Bounds& bounds, const Matrix& matrix) const
{
    for (const Piece& piece : m_pieces)
        bounds.add(matrix * piece.matrix * piece.box);
}
