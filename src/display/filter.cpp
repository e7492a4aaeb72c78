/*
 * Turns the settings of filters into lists of shader passes and says how far a result reaches
 * beyond the node. Every colour adjustment is multiplied onto one matrix, so a row of them still
 * costs a single pass. Blur and glow share the same Gaussian passes, one for each axis, on a
 * shrunken picture when the spread is wide; the glow then lays the node over its blurred shape. A
 * chain joins the passes of its filters in order and adds up their margins.
 */
#include "display/filter.h"

#include <array>
#include <numbers>

REFLECT(Filter, Object, cache, clearCache, isCached, resolution, detail);
REFLECT(ColorMatrixFilter, Filter, adjustBrightness, adjustContrast, adjustSaturation, adjustHue, tint, invert, reset,
    concat, applied, matrix);
REFLECT(BlurFilter, Filter, blurX, blurY);
REFLECT(GlowFilter, Filter, color, alpha, blur, distance, angle);
REFLECT(DropShadowFilter, GlowFilter);
REFLECT(FilterChain, Filter, addFilter, filters);

void Filter::clearCache() { m_cache = {}; }

namespace {

using ColorMatrix = std::array<double, 20>;
constexpr ColorMatrix identity{ 1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0 };
// They add up to 1, which the saturation and hue matrices need to leave greys as they are.
constexpr double lumaRed = 0.299, lumaGreen = 0.587, lumaBlue = 0.114;

// Starts from the identity, so a short list leaves the rest without effect: five numbers change
// the red row alone. Numbers after the twentieth are ignored.
ColorMatrix numbersOf(const List& list)
{
    ColorMatrix matrix = identity;
    for (int index = 0; index < std::min<int>(matrix.size(), list.length()); ++index)
        matrix[index] = list.at(index).number();
    return matrix;
}

Ref<List> listOf(const ColorMatrix& matrix)
{
    const Ref<List> result = list();
    result->items.assign(matrix.begin(), matrix.end());
    return result;
}

// The matrix works on plain colours, but textures hold them multiplied by alpha, hence the
// division before and the multiplication after. Constants 0 to 3 are the rows, constant 4 the
// offsets.
constexpr std::string_view colorShader = R"(
vec4 filtered(vec2 place)
{
    vec4 color = picture(place);
    if (color.a > 0.0)
        color.rgb /= color.a;
    vec4 result = clamp(vec4(dot(constant(0), color), dot(constant(1), color), dot(constant(2), color),
        dot(constant(3), color)) + constant(4), 0.0, 1.0);
    return vec4(result.rgb * result.a, result.a);
})";

} // namespace

void ColorMatrixFilter::construct(const Ref<List>& given) { matrix = listOf(given ? numbersOf(*given) : identity); }

// Compares exactly. adjustSaturation(-1) also makes greys, but with the luma weights, so it gives
// false here.
bool ColorMatrixFilter::isGrey() const
{
    const ColorMatrix numbers = numbersOf(*matrix);
    const auto [red, green, blue] = greyWeights;
    return numbers
        == ColorMatrix{ red, green, blue, 0, 0, red, green, blue, 0, 0, red, green, blue, 0, 0, 0, 0, 0, 1, 0 };
}

void ColorMatrixFilter::reset() { matrix = listOf(identity); }

// The current changes come first, then the given ones. A brightness of 0.1 followed by invert()
// gives a red offset of 255 - 25.5 = 229.5; the other way round it would be 280.5.
void ColorMatrixFilter::concat(const Ref<List>& given)
{
    const ColorMatrix first = numbersOf(*matrix), then = numbersOf(*given);
    ColorMatrix result;
    for (int row = 0; row < 20; row += 5)
        for (int column = 0; column < 5; ++column) {
            double sum = column == 4 ? then[row + 4] : 0;
            for (int inner = 0; inner < 4; ++inner)
                sum += then[row + inner] * first[inner * 5 + column];
            result[row + column] = sum;
        }
    matrix = listOf(result);
}

void ColorMatrixFilter::adjustBrightness(double value)
{
    const double offset = value * 255;
    concat(listOf({ 1, 0, 0, 0, offset, 0, 1, 0, 0, offset, 0, 0, 1, 0, offset, 0, 0, 0, 1, 0 }));
}

void ColorMatrixFilter::adjustContrast(double value)
{
    // The offset keeps 128 in place while other values move away from it or toward it. At 0.5 the
    // scale is 1.5 and the offset -64, so 200 becomes 236.
    const double scale = value + 1, offset = 128 * (1 - scale);
    concat(listOf({ scale, 0, 0, 0, offset, 0, scale, 0, 0, offset, 0, 0, scale, 0, offset, 0, 0, 0, 1, 0 }));
}

void ColorMatrixFilter::adjustSaturation(double value)
{
    // Each row adds up to 1. At -1 the scale is 0 and all three rows become the luma weights,
    // which leaves only grey.
    const double scale = value + 1, red = -value * lumaRed, green = -value * lumaGreen, blue = -value * lumaBlue;
    concat(listOf({ red + scale, green, blue, 0, 0, red, green + scale, blue, 0, 0, red, green, blue + scale, 0, 0, 0,
        0, 0, 1, 0 }));
}

void ColorMatrixFilter::adjustHue(double value) // 1 is half a turn around the grey axis, which keeps the luma.
{
    const double cosine = std::cos(value * std::numbers::pi), sine = std::sin(value * std::numbers::pi);
    // At an angle of 0 this gives `isOwn`, the identity. The three `turn` numbers of a row add up
    // to 0, so greys stay at any angle.
    const auto entry
        = [&](double luma, double isOwn, double turn) { return luma + cosine * (isOwn - luma) + sine * turn; };
    concat(listOf({ entry(lumaRed, 1, -lumaRed), entry(lumaGreen, 0, -lumaGreen), entry(lumaBlue, 0, 1 - lumaBlue), 0,
        0, entry(lumaRed, 0, 0.143), entry(lumaGreen, 1, 0.14), entry(lumaBlue, 0, -0.283), 0, 0,
        entry(lumaRed, 0, lumaRed - 1), entry(lumaGreen, 0, lumaGreen), entry(lumaBlue, 1, lumaBlue), 0, 0, 0, 0, 0, 1,
        0 }));
}

void ColorMatrixFilter::tint(unsigned color, double amount)
{
    ColorMatrix result = identity;
    for (int row = 0; row < 3; ++row) {
        // Each row mixes the pixel's luma in the given colour with its own channel, which 1 -
        // amount adds on the diagonal (0, 6, 12). At 0.5 each counts half.
        const double channel = (color >> (16 - 8 * row) & 0xFF) / 255.0 * amount;
        result[row * 5] = channel * lumaRed;
        result[row * 5 + 1] = channel * lumaGreen;
        result[row * 5 + 2] = channel * lumaBlue;
        result[row * 6] += 1 - amount;
    }
    concat(listOf(result));
}

void ColorMatrixFilter::invert()
{
    concat(listOf({ -1, 0, 0, 0, 255, 0, -1, 0, 0, 255, 0, 0, -1, 0, 255, 0, 0, 0, 1, 0 }));
}

Ref<Bitmap> ColorMatrixFilter::applied(const Ref<Bitmap>& bitmap) const
{
    const ColorMatrix numbers = numbersOf(*matrix);
    const auto result = make<Bitmap>(bitmap->width(), bitmap->height());
    for (std::size_t pixel = 0; pixel < result->pixels.size(); pixel += 4)
        for (std::size_t row = 0; row < 4; ++row) {
            double sum = numbers[row * 5 + 4];
            for (std::size_t channel = 0; channel < 4; ++channel)
                sum += numbers[row * 5 + channel] * bitmap->pixels[pixel + channel];
            // Clamped before the rounding, so that 255.5 is the most and is cut to 255.
            result->pixels[pixel + row] = static_cast<unsigned char>(std::clamp(sum, 0.0, 255.0) + 0.5);
        }
    return result;
}

std::vector<Filter::Pass> ColorMatrixFilter::passes(double) const
{
    const ColorMatrix numbers = numbersOf(*matrix);
    std::vector<float> constants;
    for (int row = 0; row < 4; ++row)
        constants.insert(constants.end(), numbers.begin() + row * 5, numbers.begin() + row * 5 + 4);
    // The shader sees channels from 0 to 1, so an offset of 51 goes in as 0.2.
    for (int row = 0; row < 4; ++row)
        constants.push_back(static_cast<float>(numbers[row * 5 + 4] / 255));
    return { { colorShader, std::move(constants), resolution } };
}

namespace {

constexpr std::string_view copyShader = "vec4 filtered(vec2 place) { return picture(place); }";

// constant(0): the direction, how many pairs, and the weight of the middle. Then the distance and weight of each pair:
// one reading between two pixels gives both.
constexpr std::string_view blurShader = R"(
vec4 filtered(vec2 place)
{
    vec4 start = constant(0);
    vec4 sum = picture(place) * start.w;
    for (int pair = 1; pair <= int(start.z); ++pair) {
        vec4 tap = constant(pair);
        vec2 distance = start.xy * tap.x / size;
        sum += (picture(place + distance) + picture(place - distance)) * tap.y;
    }
    return sum;
})";

// The shifted, blurred alpha times the strength gives the glow, which shows only as far as the
// node itself is transparent. A strength above 1 hardens the soft edge, because min() cuts it off.
constexpr std::string_view glowShader = R"(
vec4 filtered(vec2 place)
{
    vec4 node = original(place);
    float glow = min(1.0, picture(place - constant(1).xy / size).a * constant(0).a);
    return node + vec4(constant(0).rgb * glow, glow) * (1.0 - node.a);
})";

constexpr double reach = 2.5; // The standard deviations beyond which nothing shows.

// 1 gives 2 units, 4 gives 4. Zero or less gives 0, for which blurPasses() makes no pass along
// that axis.
double deviationOf(double blur) { return blur > 0 ? 2 * std::sqrt(blur) : 0; }

// `deviation` counts pixels of the scaled picture and must be above 0, since the weights divide by
// it.
Filter::Pass blurAlong(float x, float y, double deviation, double scale)
{
    // At most 126 pixels: 63 pairs, as the first of the 64 constants is taken.
    const int last = std::min<int>(std::ceil(deviation * reach), 2 * (Filter::Pass::mostConstants - 1));
    const auto weight = [&](int distance) {
        return distance > last ? 0 : std::exp(-distance * distance / (2 * deviation * deviation));
    };
    // The middle counts once, the others for both sides. Dividing by this sum keeps an even area
    // at its brightness.
    double sum = weight(0);
    for (int distance = 1; distance <= last; ++distance)
        sum += 2 * weight(distance);

    std::vector<float> constants{ x, y, static_cast<float>((last + 1) / 2), static_cast<float>(weight(0) / sum) };
    for (int distance = 1; distance <= last; distance += 2) {
        const double both = weight(distance) + weight(distance + 1);
        // Linear sampling here mixes the two pixels by their weights. With a deviation of 1,
        // `last` is 3: the first pair is read at 1.18, the second at exactly 3, as pixel 4 weighs
        // nothing.
        const double between = distance + weight(distance + 1) / both;
        constants.insert(constants.end(), { static_cast<float>(between), static_cast<float>(both / sum), 0, 0 });
    }
    return { blurShader, std::move(constants), scale };
}

// Works on a smaller picture when the spread is many pixels: what is that soft needs no more.
std::vector<Filter::Pass> blurPasses(double deviationX, double deviationY, double resolution)
{
    double scale = resolution;
    // The smaller spread decides, so an axis with little or no blur keeps its detail. Spreads of
    // 16 pixels at a resolution of 1 shrink to 8, then 4: the scale ends at 0.25, after two
    // copies.
    while (std::min(deviationX, deviationY) * scale > 5)
        scale /= 2;
    std::vector<Filter::Pass> passes;
    for (double done = 1; done > scale;) {
        done = std::max(done / 2, scale); // Halving reads each pixel once.
        passes.push_back({ .shader = copyShader, .constants = {}, .scale = done });
    }
    if (deviationX > 0)
        passes.push_back(blurAlong(1, 0, deviationX * scale, scale));
    if (deviationY > 0)
        passes.push_back(blurAlong(0, 1, deviationY * scale, scale));
    return passes;
}

} // namespace

void BlurFilter::construct(double blurX, double blurY, double resolution)
{
    this->blurX = blurX;
    this->blurY = blurY;
    this->resolution = resolution;
}

double BlurFilter::margin(const Rectangle&) const { return std::ceil(deviationOf(std::max(blurX, blurY)) * reach); }

std::vector<Filter::Pass> BlurFilter::passes(double pixelsPerUnit) const
{
    return blurPasses(deviationOf(blurX) * pixelsPerUnit, deviationOf(blurY) * pixelsPerUnit, resolution);
}

void GlowFilter::construct(unsigned color, double alpha, double blur, double resolution)
{
    this->color = color;
    this->alpha = alpha;
    this->blur = blur;
    this->resolution = resolution;
}

void DropShadowFilter::construct(
    double distance, double angle, unsigned color, double alpha, double blur, double resolution)
{
    GlowFilter::construct(color, alpha, blur, resolution);
    this->distance = distance;
    this->angle = angle;
}

// The distance counts on every side, whatever the angle: a blur of 1 at a distance of 4 needs 5 +
// 4 = 9 units.
double GlowFilter::margin(const Rectangle&) const { return std::ceil(deviationOf(blur) * reach + std::abs(distance)); }

std::vector<Filter::Pass> GlowFilter::passes(double pixelsPerUnit) const
{
    const double deviation = deviationOf(blur) * pixelsPerUnit;
    std::vector<Pass> passes = blurPasses(deviation, deviation, resolution);
    const auto channel = [&](int shift) { return static_cast<float>((color >> shift & 0xFF) / 255.0); };
    const double pixels = distance * pixelsPerUnit;
    // The number of passes so far leads `original` back to the picture before any blurring. The
    // scale of 1 keeps the node sharp even if its glow was blurred on fewer pixels.
    passes.push_back({ glowShader,
        { channel(16), channel(8), channel(0), static_cast<float>(alpha), static_cast<float>(std::cos(angle) * pixels),
            static_cast<float>(std::sin(angle) * pixels), 0, 0 },
        1, static_cast<int>(passes.size()) });
    return passes;
}

void FilterChain::construct(Arguments given)
{
    for (const Value& filter : given)
        addFilter(filter.to<Ref<Filter>>());
}

void FilterChain::addFilter(const Ref<Filter>& filter)
{
    // margin(), passes() and dispose() use the entries without a check, so a null is left out
    // here.
    if (filter)
        filters->add(filter);
}

double FilterChain::margin(const Rectangle& box) const
{
    // Each filter spreads what the one before has already widened.
    double sum = 0;
    for (const Value& filter : *filters)
        sum += filter.to<Ref<Filter>>()->margin(box);
    return sum;
}

std::vector<Filter::Pass> FilterChain::passes(double pixelsPerUnit) const
{
    std::vector<Pass> all;
    for (const Value& filter : *filters) {
        // `original` counts backwards from its own pass, so it stays right with the passes of
        // other filters in front.
        std::vector<Pass> passes = filter.to<Ref<Filter>>()->passes(pixelsPerUnit);
        std::ranges::move(passes, std::back_inserter(all));
    }
    return all;
}

void FilterChain::dispose()
{
    for (const Value& filter : *filters)
        filter.to<Ref<Filter>>()->dispose();
    filters->items.clear();
    Filter::dispose();
}
