// The operations of Util on plain values.

#include "device/device.h"
#include "engine/base/Util.h"
#include "object/random.h"
#include "object/serial.h"
#include "object/statics.h"

#include <cmath>
#include <cstdio>

// Copies

Value Util::clone(const Value& value) { return value.isAbsent() ? Value(nullptr) : deserialize(serialize(value)); }

void Util::appendArr(const Ref<List>& target, const Ref<List>& source)
{
    const std::vector<Value> added = source->items; // The source may be the target itself.
    target->items.insert(target->items.end(), added.begin(), added.end());
}

// Colours

Value Util::colorToRGB(const Value& color)
{
    if (std::isnan(color.number()))
        return nullptr;
    const int number = color.integer();
    return record({ { "r", number >> 16 & 255 }, { "g", number >> 8 & 255 }, { "b", number & 255 } });
}

// Tables

Value Util::formatParams(const Text& parameters)
{
    if (!parameters)
        return nullptr;
    const Ref<Map> found = record();
    const Ref<List> parts = parameters.characters()->split(";");
    for (auto part = parts->items.rbegin(); part != parts->items.rend(); ++part) {
        const Text text = part->text();
        const int colon = text.indexOf(":");
        if (colon > 0)
            found->set(text.substring(0, colon), text.substring(colon + 1));
        else
            found->set(text, nullptr);
    }
    return found;
}

Value Util::getAreaObject(const Value& areas)
{
    const auto* all = areas.as<List>();
    if (!all)
        return nullptr;
    const Ref<Map> found = record();
    for (auto area = all->items.rbegin(); area != all->items.rend(); ++area)
        found->set((*area)["id"], *area);
    return found;
}

bool Util::isObjContent(const Value& value) { return value.isObject() && value.object()->keys()->length() > 0; }

// Chance

double Util::getRandom() { return Random::next(); }

bool Util::getChance(double chance)
{
    return !std::isnan(chance) && Random::next() * 10001 < std::trunc(chance * 10000) + 1;
}

Ref<List> Util::randomizeArray(const Ref<List>& items)
{
    for (int count = items->length(); count > 1; --count)
        std::swap(items->items[count - 1], items->items[Random::below(count)]);
    return items;
}

Value Util::getRandomObj(const Ref<List>& items)
{
    return items->length() > 0 ? items->at(Random::below(items->length())) : Value();
}

Text Util::getRandomStr(const Ref<List>& items)
{
    const Value found = getRandomObj(items);
    return found.isText() ? found.text() : Text();
}

void Util::checkTalkRand(const Ref<List>& lines)
{
    const Ref<List> random = list();
    for (const Value& line : lines->items)
        if (line["rand"] == 1)
            random->add(line);
    if (random->length() > 0)
        getRandomObj(random).set("randShow", 1);
    std::erase_if(lines->items, [](const Value& line) { return line["rand"] == 1 && line["randShow"] != 1; });
}

// Names

static constexpr const char* jobs[] = { "战士", "刺客", "法师" };

Text Util::getJobName(int job) { return job >= 1 && job <= 3 ? jobs[job - 1] : ""; }

Text Util::getNameByJobID(const Text& name)
{
    const auto found = std::ranges::find_if(jobs, [&](const char* job) { return name == job; });
    return found == std::end(jobs) ? name : Text(std::to_string(found - std::begin(jobs) + 1));
}

Text Util::formatByteArraySize(double bytes)
{
    static constexpr const char* units[] = { " B", " KB", " MB", " GB", " TB" };
    int unit = 0;
    for (; bytes > 1024 && unit < 4; ++unit)
        bytes /= 1024;
    char text[400];
    std::snprintf(text, sizeof text, "%.2f%s", bytes, units[unit]);
    return text;
}

Text Util::getCurrOS()
{
    const Text name = Text(Device::current().systemName()).toLower();
    for (const char* system : { "linux", "windows", "iphone", "mac os" })
        if (name.contains(system))
            return system;
    return "windows";
}

// Places

int Util::mmToPixels(double millimetres)
{
    return toInt32(std::round(Device::current().dotsPerInch() * millimetres / 25.4));
}

Point Util::rotationPoint(double angle, const Point& point, const Value& centre)
{
    const Point moved = centre.isAbsent() ? Point() : Point::fromValue(centre);
    const double cosine = std::cos(angle), sine = std::sin(angle);
    return { point.x * cosine - point.y * sine + moved.x, point.y * cosine + point.x * sine + moved.y };
}

double Util::getDist(double x1, double y1, double x2, double y2, bool) { return std::hypot(x2 - x1, y2 - y1); }

// A time that goes on, but takes no more than ten seconds at once: who turns his clock wins little by it.

static double stamp = 0, lastAdvance = 0;
static Timer advancing;
static const Statics statics(Lifetime::Run, stamp, lastAdvance, advancing);

static void advance()
{
    const double now = Device::current().now();
    stamp += std::min(now - std::exchange(lastAdvance, now), 10000.0);
}

double Util::timestamp()
{
    if (!advancing)
        timestamp(Device::current().now());
    advance();
    return stamp;
}

void Util::timestamp(double milliseconds)
{
    stamp = milliseconds;
    if (advancing)
        return;
    lastAdvance = Device::current().now();
    advancing = Device::current().every(5000, advance);
}
