// What an element of a clip adds to its display object: the layer on which it lies, and the name of what it shows.

#pragma once

#include "display/geometry.h"

class IDisplay {
public:
    static constexpr int noLayer = -1; // The depth of what lies in a clip without being an element, such as an effect.

    virtual ~IDisplay() = default;

    virtual int img_depth() const { return m_depth; } // Higher ones lie on top.
    virtual void img_depth(int depth) { m_depth = depth; }
    virtual Text displayLibName() const { return m_link; } // The library's name for what it shows.
    virtual void displayLibName(const Text& link)
    {
        m_link = link;
        m_sourceLink = nullptr;
    }
    virtual Text displaySrcLibName() const { return m_sourceLink ? m_sourceLink : displayLibName(); } // The first one.
    virtual void setDisplayLinkName(const Text&, const Value&) { } // Shows another one, of a library or its name.

    void keepSourceLink(const Text& link) // Called before another one takes its place.
    {
        if (!m_sourceLink)
            m_sourceLink = link;
    }
    // Clips write the same matrix again and again. Who has moved an element by hand finds it there until the matrix
    // changes.
    bool takesMatrix(const Matrix& matrix) { return std::exchange(m_lastMatrix, matrix) != matrix; }
    void forgetMatrix() { m_lastMatrix.tx = std::numeric_limits<double>::quiet_NaN(); } // The next one holds again.

    Value op; // Free for whoever uses the element.

private:
    int m_depth = 0;
    Text m_link;
    Text m_sourceLink;
    Matrix m_lastMatrix;
};
