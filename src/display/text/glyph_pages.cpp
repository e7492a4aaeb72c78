#include "display/text/glyph_pages.h"

#include "object/statics.h"

static std::unique_ptr<GlyphPages> pages;
static const Statics statics(Lifetime::Run, [] { pages.reset(); });

namespace {

constexpr double largest = 256; // Pixels; what is larger is drawn from a picture of this size.
constexpr int border = 1; // Transparent pixels around each picture, for soft edges when it is turned.

// The painter's coordinates with one unit a pixel: turned and mirrored as before, but no longer scaled.
struct PixelSpace {
    explicit PixelSpace(const Matrix& matrix)
        : scaleX(std::hypot(matrix.a, matrix.b)),
          scaleY(std::hypot(matrix.c, matrix.d)),
          isStraight(matrix.isUpright() && matrix.a > 0 && matrix.d > 0)
    {
        if (isStraight)
            origin = { matrix.tx, matrix.ty };
        else
            this->matrix = matrix * Matrix{ 1 / scaleX, 0, 0, 1 / scaleY };
    }
    Point operator*(const Point& point) const { return { point.x * scaleX + origin.x, point.y * scaleY + origin.y }; }

    double scaleX;
    double scaleY;
    bool isStraight; // Characters can lie on whole pixels.
    Point origin;
    Matrix matrix;
};

bool hasInk(char32_t code) { return code > ' ' && code != 0xA0 && code != 0x3000; }

} // namespace

GlyphPages& GlyphPages::current()
{
    if (!pages)
        pages = std::make_unique<GlyphPages>();
    return *pages;
}

void GlyphPages::draw(Painter& painter, const TextLayout& layout)
{
    const PixelSpace space(painter.state.matrix);
    if (!(space.scaleX * space.scaleY > 0) || !std::isfinite(space.scaleX * space.scaleY))
        return;
    ++m_uses;
    const Matrix outer = painter.state.matrix;
    for (const TextLayout::Line& line : layout.lines) {
        const Rectangle around{ line.left - line.height, line.top - line.height, line.width + 2 * line.height,
            3 * line.height };
        if (!painter.isVisible(around)) // Characters out of sight need no pictures.
            continue;
        painter.state.matrix = space.matrix;
        for (int index = 0; index < line.glyphCount; ++index) {
            const TextLayout::Glyph& glyph = layout.glyphs[line.firstGlyph + index];
            Point pen = space * Point{ glyph.x, glyph.y };
            if (space.isStraight)
                pen.y = std::round(pen.y);
            if (glyph.underline) {
                const double thickness = std::max(1.0, std::round(glyph.size * space.scaleY / 16));
                const double end = (space * Point{ glyph.x + glyph.advance, 0 }).x;
                const double below = std::round(glyph.size * space.scaleY * 0.14); // Chinese characters reach so far.
                painter.box({ pen.x, pen.y + below, end - pen.x, thickness }, { .color = glyph.color });
            }
            if (!hasInk(glyph.code) || !(glyph.size > 0))
                continue;
            const double width = glyph.size * space.scaleX, height = glyph.size * space.scaleY;
            const double enlarged = std::max({ 1.0, width / largest, height / largest });
            Font::Look look{ .width = static_cast<int>(std::lround(width / enlarged * 64)),
                .height = static_cast<int>(std::lround(height / enlarged * 64)),
                .bold = glyph.bold,
                .italic = glyph.italic };
            if (space.isStraight && enlarged == 1) {
                const double quarters = std::round(pen.x * 4);
                pen.x = std::floor(quarters / 4);
                look.shift = static_cast<int>(quarters - pen.x * 4) * 16;
                look.isHinted = true;
            }
            const Cell& cell = find(glyph.code, look);
            if (cell.width > 0)
                painter.box({ pen.x + cell.left * enlarged, pen.y - cell.top * enlarged, cell.width * enlarged,
                                cell.height * enlarged },
                    cell.region, { .texture = m_pages[cell.page].texture.get(), .color = glyph.color });
        }
        painter.state.matrix = outer;
    }
}

const GlyphPages::Cell& GlyphPages::find(char32_t code, const Font::Look& look)
{
    const std::uint64_t key = std::uint64_t(code) << 40 | std::uint64_t(look.width & 0x7FFF) << 25
        | std::uint64_t(look.height & 0x7FFF) << 10 | unsigned(look.shift / 16) << 3 | unsigned(look.bold) << 2
        | unsigned(look.italic) << 1 | unsigned(look.isHinted);
    auto found = m_cells.find(key);
    if (found == m_cells.end()) {
        const Cell cell = add(Font::current().draw(code, look)); // Adding may drop other pictures and move the cells.
        found = m_cells.emplace(key, cell).first;
    }
    if (found->second.width > 0)
        m_pages[found->second.page].lastUse = m_uses;
    return found->second;
}

GlyphPages::Cell GlyphPages::add(const Font::Picture& picture)
{
    const int width = picture.width + 2 * border, height = picture.height + 2 * border;
    if (picture.alphas.empty() || width > pageSize || height > pageSize)
        return {};
    int x = 0, y = 0;
    auto page = std::ranges::find_if(m_pages, [&](Page& page) { return place(page, width, height, x, y); });
    if (page == m_pages.end()) {
        if (m_pages.size() < mostPages) {
            page = m_pages.emplace(page);
        } else {
            page = std::ranges::min_element(m_pages, {}, &Page::lastUse);
            const auto dropped = page - m_pages.begin();
            std::erase_if(m_cells, [&](const auto& cell) { return cell.second.page == dropped; });
            page->shelves.clear();
        }
        // A new texture: what was already drawn from the old one still needs it.
        page->texture = Texture::of(TextureRoot::glyphs(pageSize, pageSize));
        place(*page, width, height, x, y);
    }
    page->texture->root()->write(x + border, y + border, picture.width, picture.height, picture.alphas.data());
    const auto part = [](int pixels) { return pixels / double(pageSize); };
    return { .page = static_cast<std::uint16_t>(page - m_pages.begin()),
        .left = static_cast<std::int16_t>(picture.left - border),
        .top = static_cast<std::int16_t>(picture.top + border),
        .width = static_cast<std::uint16_t>(width),
        .height = static_cast<std::uint16_t>(height),
        .region = { part(x), part(y), part(width), part(height) } };
}

// False when there is no room.
bool GlyphPages::place(Page& page, int width, int height, int& x, int& y)
{
    const int rounded = (height + 3) / 4 * 4; // Rounding lets characters of one size share shelves.
    for (Shelf& shelf : page.shelves)
        if (shelf.height >= rounded && shelf.height <= rounded * 5 / 4 && shelf.right + width <= pageSize) {
            x = std::exchange(shelf.right, shelf.right + width);
            y = shelf.top;
            return true;
        }
    const int top = page.shelves.empty() ? 0 : page.shelves.back().top + page.shelves.back().height;
    if (top + rounded > pageSize)
        return false;
    page.shelves.push_back({ top, rounded, width });
    x = 0;
    y = top;
    return true;
}
