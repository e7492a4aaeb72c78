#include "landscape.h"

#include <algorithm>
#include <cmath>
#include <random>

namespace {

double chance(int x, int y, int seed) // A number from 0 to 1, the same for the same place.
{
    unsigned hash = unsigned(x) * 374761393u + unsigned(y) * 668265263u + unsigned(seed) * 2246822519u;
    hash = (hash ^ (hash >> 13)) * 1274126177u;
    hash = (hash ^ (hash >> 16)) * 2654435761u;
    return double((hash ^ (hash >> 15)) & 0xFFFFFF) / 0xFFFFFF;
}

double smooth(double share) { return share * share * (3 - 2 * share); }

double noise(double x, int seed, bool isSmooth)
{
    const double cell = std::floor(x);
    const double share = isSmooth ? smooth(x - cell) : x - cell;
    return std::lerp(chance(int(cell), 0, seed), chance(int(cell) + 1, 0, seed), share);
}

double noise(double x, double y, int seed)
{
    const double left = std::floor(x), top = std::floor(y), u = smooth(x - left), v = smooth(y - top);
    const auto at = [&](int dx, int dy) { return chance(int(left) + dx, int(top) + dy, seed); };
    return std::lerp(std::lerp(at(0, 0), at(1, 0), u), std::lerp(at(0, 1), at(1, 1), u), v);
}

double layeredNoise(double x, double y, int seed)
{
    double sum = 0, weight = 0.5;
    for (int octave = 0; octave < 6; ++octave, weight /= 2, x *= 2.03, y *= 2.03)
        sum += noise(x, y, seed + octave) * weight;
    return sum;
}

} // namespace

Path Landscape::ridge(const Rectangle& box, double relief, double peaks, int seed, bool isSmooth)
{
    Path path;
    path.move({ box.x, box.bottom() });
    for (double x = box.x, end = box.right() + 1.5; x < end; x += 1.5) {
        double height = 0, weight = 1, sum = 0, place = (x - box.x) / box.width * peaks * 2;
        for (int octave = 0; octave < (isSmooth ? 3 : 7); ++octave, place *= 2, weight *= isSmooth ? 0.4 : 0.47) {
            const double value = noise(place + octave * 17.3, seed + octave, isSmooth);
            height += (isSmooth || octave > 2 ? value : 1 - std::abs(2 * value - 1)) * weight; // Sharp peaks.
            sum += weight;
        }
        path.line({ x, box.y - relief * height / sum });
    }
    path.line({ box.right(), box.bottom() });
    return path;
}

Path Landscape::forest(const Rectangle& box, int trees, int seed)
{
    Path path;
    std::minstd_rand random(static_cast<unsigned>(seed));
    const auto between
        = [&](double from, double to) { return from + (to - from) * double(random()) / double(random.max()); };
    for (int tree = 0; tree < trees; ++tree) {
        const double height = box.height * between(0.5, 1), half = height * between(0.16, 0.22);
        const double x = box.x + box.width * (tree + between(0, 1)) / trees, top = box.bottom() - height;
        const int tiers = 6 + static_cast<int>(height / 30);
        std::vector<Point> right;
        path.move({ x, top });
        for (int tier = 1; tier <= tiers; ++tier) {
            const double share = double(tier) / tiers, y = top + height * 0.94 * share;
            const double reach = half * std::pow(share, 0.85);
            path.line({ x - reach * between(0.85, 1.1), y });
            path.line({ x - reach * 0.5, y - height * 0.03 });
            right.push_back({ x + reach * between(0.85, 1.1), y });
            right.push_back({ x + reach * 0.5, y - height * 0.03 });
        }
        path.line({ x - height * 0.012, box.bottom() });
        path.line({ x + height * 0.012, box.bottom() });
        for (auto point = right.rbegin(); point != right.rend(); ++point)
            path.line(*point);
    }
    return path;
}

Path Landscape::stars(const Rectangle& box, int count, double size, int seed)
{
    Path path;
    std::minstd_rand random(static_cast<unsigned>(seed));
    const auto share = [&] { return double(random()) / double(random.max()); };
    for (int star = 0; star < count; ++star) {
        const double x = box.x + box.width * share(), y = box.y + box.height * share();
        const double r = size * (0.25 + 0.75 * std::pow(share(), 4));
        const Path dot = Path::oval({ x - r, y - r, 2 * r, 2 * r });
        path.steps.insert(path.steps.end(), dot.steps.begin(), dot.steps.end());
    }
    return path;
}

float Landscape::cloud(double x, double y, int seed, double cover)
{
    // Clouds that a second noise bends curl as smoke does.
    const double bend = layeredNoise(x + 5.2, y + 1.3, seed + 31) - 0.5;
    const double density = layeredNoise(x + bend * 1.6, y + bend * 1.1, seed);
    return static_cast<float>(smooth(std::clamp((density - (0.72 - cover * 0.5)) / 0.3, 0.0, 1.0)));
}
