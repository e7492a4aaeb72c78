// Named blend modes: how a drawn colour, premultiplied, joins the one below it.

#pragma once

#include "object/class.h"

struct BlendMode {
    enum class Factor : std::uint8_t {
        Zero,
        One,
        SourceColor,
        OneMinusSourceColor,
        SourceAlpha,
        OneMinusSourceAlpha,
        DestinationColor,
        OneMinusDestinationColor,
        DestinationAlpha,
        OneMinusDestinationAlpha
    };

    Text name;
    Factor source = Factor::One;
    Factor destination = Factor::OneMinusSourceAlpha;

    // "auto" (the parent's), "none" (opaque), "normal", "add", "multiply", "screen", "erase" and "below" are there.
    static const BlendMode* named(std::string_view name); // Null when nobody registered it. Stays valid.
    static const BlendMode& normal();
    // Factors by name, such as "destinationColor" and "one"; throws for any other. Registering a name again is ignored.
    static const BlendMode& registerMode(const Text& name, const Text& source, const Text& destination);

    // Both factors in one number, and the first mode that has them.
    std::uint8_t equation() const { return static_cast<std::uint8_t>(unsigned(source) << 4 | unsigned(destination)); }
    static const BlendMode& of(std::uint8_t equation);
};
