// A picture that an engine library holds in several pieces, in a clip.

#pragma once

#include "engine/movie/IDisplay.h"
#include "engine/movie/QSprite.h"

class LargeImage final : public QSprite, public IDisplay {
public:
    void construct(const Value& library, const Text& link, bool set_blendMode = true);
    void setObject(const Value& library, const Text& link);
    using QSprite::transformationMatrix;
    void transformationMatrix(const Matrix& matrix) override
    {
        if (takesMatrix(matrix))
            QSprite::transformationMatrix(matrix);
    }
    Text displayLibName() const override { return m_link; }
    void displayLibName(const Text&) override { }

private:
    Value m_library;
    Text m_link;
    bool m_setsBlendMode = true;
};

template <>
Class& classOf<LargeImage>();
