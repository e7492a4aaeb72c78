// Reads texts, plain or HTML, into characters with the look of each.

#pragma once

#include "display/text/layout.h"

// HTML: font (size, color), b, i, u, br, p and entities. Other tags go, and their text stays. What only looks like a
// tag or an entity is text.
std::vector<TextLayout::Glyph> readCharacters(std::string_view text, const TextFormat&, bool isHtml);

bool neverBeginsLine(char32_t code); // Closing punctuation stays behind its word.
