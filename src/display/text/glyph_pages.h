// Draws laid-out texts from pictures of their characters, which all texts share. Each is made when it is first drawn at
// its size on the screen, and lies with the others in a few textures.

#pragma once

#include "display/painter.h"
#include "display/text/font.h"
#include "display/text/layout.h"

#include <unordered_map>

class GlyphPages {
public:
    static GlyphPages& current();

    void draw(Painter&, const TextLayout&); // Draws in the painter's coordinates, sharp on the pixels of its target.

    static constexpr int pageSize = 1024;
    static constexpr std::size_t mostPages = 8; // Beyond them the one that was not used for longest starts anew.
    std::size_t pageCount() const { return m_pages.size(); }

private:
    struct Cell {
        std::uint16_t page = 0;
        std::int16_t left = 0; // Pixels from the pen; `top`: pixels from the base line up.
        std::int16_t top = 0;
        std::uint16_t width = 0; // 0 for what has no ink.
        std::uint16_t height = 0;
        Rectangle region; // 0 to 1 of the page.
    };
    struct Shelf { // A row of pictures of about one height.
        int top;
        int height;
        int right;
    };
    struct Page {
        Ref<Texture> texture;
        std::vector<Shelf> shelves;
        std::uint64_t lastUse = 0;
    };

    const Cell& find(char32_t code, const Font::Look&);
    Cell add(const Font::Picture&);
    static bool place(Page&, int width, int height, int& x, int& y);

    std::unordered_map<std::uint64_t, Cell> m_cells;
    std::vector<Page> m_pages;
    std::uint64_t m_uses = 0;
};
