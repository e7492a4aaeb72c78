// The text of a log line: values as a developer reads them, with two blanks between the pieces.

#pragma once

#include "object/value.h"

#include <vector>

class LogLine {
public:
    explicit LogLine(Arguments pieces);
    explicit LogLine(const Value& value) { write(value); }

    operator Text() const { return m_text; }

private:
    void write(const Value&);

    std::string m_text;
    std::vector<const Object*> m_open; // The lists and maps that are being written.
};
