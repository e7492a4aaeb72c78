// One picture of an engine library, in a clip.

#pragma once

#include "display/quad.h"
#include "engine/movie/IDisplay.h"

class QImage final : public Image, public IDisplay {
public:
    using Image::transformationMatrix;
    void transformationMatrix(const Matrix& matrix) override
    {
        if (takesMatrix(matrix))
            Image::transformationMatrix(matrix);
    }
    void setDisplayLinkName(const Text& name, const Value& library) override; // Takes the new picture's size.
};

template <>
Class& classOf<QImage>();
