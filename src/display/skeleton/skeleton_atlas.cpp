/*
 * Reads an atlas description line by line into a table of named regions, each with its page and
 * the matrix that leads there. A blank line ends a page; the next line without a colon names a new
 * one, and further such lines name regions. Lines with a colon describe whatever was named last. A
 * region enters the table when the next name, a blank line or the end of the text closes it.
 */
#include "display/skeleton/skeleton_atlas.h"

#include <array>
#include <charconv>

REFLECT(SkeletonAtlas, Object);

namespace {

using Numbers = std::array<double, 4>;

std::string_view trimmed(std::string_view text)
{
    const std::size_t first = text.find_first_not_of(" \t\r");
    return first == text.npos ? std::string_view() : text.substr(first, text.find_last_not_of(" \t\r") + 1 - first);
}

// Missing or unreadable numbers stay 0: "12, 34" gives 12, 34, 0, 0.
Numbers numbersOf(std::string_view text)
{
    Numbers numbers{};
    for (double& number : numbers) {
        const std::size_t comma = std::min(text.find(','), text.size());
        const std::string_view word = trimmed(text.substr(0, comma));
        std::from_chars(word.data(), word.data() + word.size(), number);
        text.remove_prefix(std::min(comma + 1, text.size()));
    }
    return numbers;
}

struct Packed {
    Numbers place{}, size{}, whole{}, offset{}; // The offset counts from the lower left.
    bool isTurned = false;
};

SkeletonAtlas::Region regionOf(const Packed& packed, const Ref<Texture>& page, const Numbers& pageSize)
{
    const auto [width, height] = std::pair(packed.size[0], packed.size[1]);
    // Without a whole size, nothing was trimmed off and the packed size counts.
    const double wholeWidth = packed.whole[0] > 0 ? packed.whole[0] : width;
    const double wholeHeight = packed.whole[1] > 0 ? packed.whole[1] : height;
    if (!(width > 0 && height > 0))
        throw Error("A part of a skeleton's atlas has no size");
    // Turns the offset from below into one from above: a whole height of 100, an offset of 10 and
    // a height of 60 leave 30.
    const double left = packed.offset[0], top = wholeHeight - packed.offset[1] - height;
    const Matrix toPage{ 1 / pageSize[0], 0, 0, 1 / pageSize[1], packed.place[0] / pageSize[0],
        packed.place[1] / pageSize[1] };
    // A turned one lies counterclockwise: what was its top runs up the left edge.
    const Matrix toPacked
        = packed.isTurned ? Matrix{ 0, -1, 1, 0, -top, width + left } : Matrix{ 1, 0, 0, 1, -left, -top };
    // Read from the right: shares of the whole picture become its pixels, then pixels of the
    // packed part, then shares of the page.
    return { page, toPage * toPacked * Matrix{ wholeWidth, 0, 0, wholeHeight, 0, 0 },
        { left / wholeWidth, top / wholeHeight, width / wholeWidth, height / wholeHeight } };
}

} // namespace

void SkeletonAtlas::construct(const Text& description, const Value& pages)
{
    std::string_view rest = description.view();
    Ref<Texture> page;
    Numbers pageSize{};
    std::string name;
    Packed packed;
    const auto finish = [&] {
        if (!name.empty())
            m_regions.emplace(name, regionOf(packed, page, pageSize)); // The first of a name holds.
        name.clear();
        packed = {};
    };
    while (!rest.empty()) {
        const std::size_t end = std::min(rest.find('\n'), rest.size());
        const std::string_view line = trimmed(rest.substr(0, end));
        rest.remove_prefix(std::min(end + 1, rest.size()));
        const std::size_t colon = line.find(':');
        if (line.empty()) {
            finish();
            page = nullptr;
        } else if (colon == line.npos) {
            finish();
            if (page) {
                name = line;
                continue;
            }
            page = pages.get(line).as<Texture>();
            if (!page)
                throw Error("A skeleton's atlas lacks its page " + std::string(line));
            // Holds until the description gives a size of its own. As places become shares, 256 of
            // 1024 is a quarter of the texture, however large that is.
            pageSize = { page->width(), page->height() };
        } else {
            const std::string_view key = line.substr(0, colon), value = trimmed(line.substr(colon + 1));
            const Numbers numbers = numbersOf(value);
            // The same key can mean the page or a region: until a region is named, it is the
            // page's.
            if (name.empty()) {
                if (key == "size" && numbers[0] > 0 && numbers[1] > 0)
                    pageSize = numbers;
            } else if (key == "xy") {
                packed.place = numbers;
            } else if (key == "size") {
                packed.size = numbers;
            } else if (key == "orig") {
                packed.whole = numbers;
            } else if (key == "offset") {
                packed.offset = numbers;
            } else if (key == "rotate") {
                packed.isTurned = value == "true" || value == "90";
            }
        }
    }
    finish();
}

void SkeletonAtlas::dispose()
{
    // A page is disposed once for each region on it, so it must bear repeated calls.
    for (const auto& [name, region] : std::exchange(m_regions, {}))
        region.page->dispose();
}

// Null for an unknown name. The result points into the table, so it must not be used after
// dispose.
const SkeletonAtlas::Region* SkeletonAtlas::find(std::string_view name) const
{
    const auto found = m_regions.find(name);
    return found != m_regions.end() ? &found->second : nullptr;
}
