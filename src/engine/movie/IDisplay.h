// What an element of a clip adds to its display object: the layer on which it lies, and the name of what it shows.

#pragma once

#include "object/class.h"

class IDisplay {
public:
    virtual ~IDisplay() = default;

    virtual int img_depth() const { return m_depth; } // Higher ones lie on top.
    virtual void img_depth(int depth) { m_depth = depth; }
    virtual Text displayLibName() const { return m_link; } // In its library.
    virtual void displayLibName(const Text& link) { m_link = link; }
    virtual Text displaySrcLibName() const { return m_sourceLink ? m_sourceLink : displayLibName(); } // At first.
    virtual void setDisplayLinkName(const Text&, const Value&) { } // Shows another one, of a library or its name.

    Value op; // For whoever uses it.

protected:
    void keepSourceLink() // Before another one takes its place.
    {
        if (!m_sourceLink)
            m_sourceLink = displayLibName();
    }

private:
    int m_depth = 0;
    Text m_link;
    Text m_sourceLink;
};
