#include "display/skeleton/skeleton_data.h"

#include "object/json.h"

#include <numbers>

REFLECT(SkeletonData, Object, readonly(animationNames));

namespace {

constexpr std::size_t mostParts = 2000; // Bones, slots, or corners of a mesh, of which none comes near.

template <class Action>
void forEach(const Value& items, const Action& action)
{
    if (const auto* list = items.as<List>())
        for (const Value& item : list->items)
            action(item);
}

template <class Action>
void forEntries(const Value& record, const Action& action)
{
    if (const auto* map = record.as<Map>())
        for (const auto& [key, value] : *map)
            action(key.toText(), value);
}

double numberOr(const Value& value, double usual) { return value.isNumber() ? value.number() : usual; }

Point pointOr(const Value& record, const char* x, const char* y, double usual)
{
    return { numberOr(record.get(x), usual), numberOr(record.get(y), usual) };
}

// "rrggbbaa"
std::pair<unsigned, double> colorOf(const Value& value)
{
    const std::string text(value.view());
    if (text.size() < 6)
        return { 0xFFFFFF, 1 };
    const auto digits = static_cast<std::uint32_t>(std::strtoul(text.substr(0, 8).c_str(), nullptr, 16));
    return text.size() < 8 ? std::pair(digits & 0xFFFFFF, 1.0) : std::pair(digits >> 8, (digits & 0xFF) / 255.0);
}

void limit(std::size_t count)
{
    if (count > mostParts)
        throw Error("A skeleton has too many parts");
}

SkeletonData::Attachment regionOf(const Value& record, const SkeletonAtlas::Region& region)
{
    const Point place = pointOr(record, "x", "y", 0), scale = pointOr(record, "scaleX", "scaleY", 1);
    const double angle = numberOr(record["rotation"], 0) * std::numbers::pi / 180;
    const double width = record["width"].number() * scale.x, height = record["height"].number() * scale.y;
    const Matrix inBone{ std::cos(angle), std::sin(angle), -std::sin(angle), std::cos(angle), place.x, place.y };
    SkeletonData::Attachment attachment;
    attachment.page = region.page;
    attachment.triangles = { 0, 1, 2, 1, 3, 2 };
    const Rectangle& content = region.content;
    for (const double y : { content.y, content.bottom() })
        for (const double x : { content.x, content.right() }) {
            attachment.corners.push_back({ region.places * Point{ x, y } });
            attachment.pulls.push_back({ inBone * Point{ (x - 0.5) * width, (0.5 - y) * height }, -1, 1 });
        }
    return attachment;
}

SkeletonData::Attachment meshOf(const Value& record, const SkeletonAtlas::Region& region, std::size_t bones)
{
    SkeletonData::Attachment attachment;
    attachment.page = region.page;
    const auto numbers = [&](const char* key) {
        std::vector<double> all;
        forEach(record.get(key), [&](const Value& number) { all.push_back(number.number()); });
        return all;
    };
    const std::vector<double> regions = numbers("uvs"), places = numbers("vertices");
    const std::size_t count = regions.size() / 2;
    limit(count);
    const bool isWeighted = places.size() != regions.size(); // A weighted corner begins with its number of bones.
    std::size_t next = 0;
    const auto take = [&] {
        if (next == places.size())
            throw Error("A mesh lacks corners");
        return places[next++];
    };
    const auto takeCount = [&](std::size_t most) {
        const double number = take();
        if (!(number >= 0 && number < static_cast<double>(most)))
            throw Error("A mesh hangs on a bone that is not there");
        return static_cast<std::uint32_t>(number);
    };
    for (std::size_t corner = 0; corner < count; ++corner) {
        const std::uint32_t pulls = isWeighted ? takeCount(bones + 1) : 1;
        attachment.corners.push_back({ region.places * Point{ regions[2 * corner], regions[2 * corner + 1] }, pulls });
        for (std::uint32_t pull = 0; pull < pulls; ++pull) {
            const int bone = isWeighted ? static_cast<int>(takeCount(bones)) : -1;
            const double x = take(), y = take();
            attachment.pulls.push_back({ { x, y }, bone, isWeighted ? take() : 1 });
        }
    }
    for (const double corner : numbers("triangles")) {
        if (!(corner >= 0 && corner < static_cast<double>(count)))
            throw Error("A mesh has no such corner");
        attachment.triangles.push_back(static_cast<std::uint16_t>(corner));
    }
    limit(attachment.triangles.size() / 8);
    attachment.triangles.resize(attachment.triangles.size() / 3 * 3);
    return attachment;
}

} // namespace

SkeletonData::Curve::Curve(double x1, double y1, double x2, double y2)
{
    const auto along = [](double a, double b, double t) {
        return 3 * a * t * (1 - t) * (1 - t) + 3 * b * t * t * (1 - t) + t * t * t;
    };
    x1 = std::clamp(x1, 0.0, 1.0);
    x2 = std::clamp(x2, 0.0, 1.0);
    for (int step = 0; step <= steps; ++step) {
        double low = 0, high = 1;
        for (int halving = 0; halving < 30; ++halving) {
            const double middle = (low + high) / 2;
            (along(x1, x2, middle) * steps < step ? low : high) = middle;
        }
        m_values[step] = along(y1, y2, high);
    }
}

double SkeletonData::Curve::operator()(double share) const
{
    const double place = std::clamp(share, 0.0, 1.0) * steps;
    const int step = std::min(static_cast<int>(place), steps - 1);
    return m_values[step] + (m_values[step + 1] - m_values[step]) * (place - step);
}

void SkeletonData::construct(const Value& json, const Ref<SkeletonAtlas>& atlas)
{
    m_atlas = atlas;
    const Value root = json.isText() ? parseJson(json.view()) : json;
    readBones(root["bones"]);
    readSlots(root["slots"]);
    // Skins are a list of named ones, or one entry each. Figures wear the usual one.
    const Value& skins = root["skins"];
    readAttachments(skins.as<List>() ? skins[0]["attachments"] : skins["default"], *atlas);
    for (std::size_t index = 0; index < slots.size(); ++index) {
        Slot& slot = slots[index];
        const auto found = slot.attachments.find(root["slots"][index]["attachment"].view());
        slot.attachment = found != slot.attachments.end() ? &found->second : nullptr;
    }
    forEntries(root["animations"],
        [&](const Text& name, const Value& animation) { readAnimation(name, animation, root["events"]); });
    m_curves.clear();
}

void SkeletonData::readBones(const Value& records)
{
    forEach(records, [&](const Value& record) {
        limit(bones.size());
        const int parent = record["parent"].isAbsent() ? -1 : boneNamed(record["parent"]);
        bones.push_back({ record["name"].toText().string(), parent, pointOr(record, "x", "y", 0),
            pointOr(record, "scaleX", "scaleY", 1), pointOr(record, "shearX", "shearY", 0),
            numberOr(record["rotation"], 0) });
    });
}

void SkeletonData::readSlots(const Value& records)
{
    static const std::map<std::string_view, const char*> blends{ { "additive", "add" }, { "multiply", "multiply" },
        { "screen", "screen" } };
    forEach(records, [&](const Value& record) {
        limit(slots.size());
        const auto [color, alpha] = colorOf(record["color"]);
        const auto blend = blends.find(record["blend"].view());
        slots.push_back({ record["name"].toText().string(), boneNamed(record["bone"]), color, alpha,
            blend != blends.end() ? BlendMode::named(blend->second) : nullptr, nullptr, {} });
    });
}

void SkeletonData::readAttachments(const Value& skin, const SkeletonAtlas& atlas)
{
    forEntries(skin, [&](const Text& slotName, const Value& attachments) {
        Slot& slot = slots[slotNamed(slotName)];
        forEntries(attachments, [&](const Text& name, const Value& record) {
            const std::string_view type = record["type"].view();
            if (!type.empty() && type != "region" && type != "mesh")
                return; // Other attachments show nothing.
            const Text path = record["path"].isText() ? record["path"].text()
                : record["name"].isText()             ? record["name"].text()
                                                      : name;
            const SkeletonAtlas::Region* region = atlas.find(path);
            if (!region)
                throw Error("A skeleton lacks the picture " + path.string());
            Attachment attachment = type == "mesh" ? meshOf(record, *region, bones.size()) : regionOf(record, *region);
            std::tie(attachment.color, attachment.alpha) = colorOf(record["color"]);
            slot.attachments.emplace(name.string(), std::move(attachment));
        });
    });
}

void SkeletonData::readAnimation(const Text& name, const Value& record, const Value& knownEvents)
{
    Animation animation;
    animation.name = name.string();
    const auto timeOf = [&](const Value& key) {
        const double time = numberOr(key["time"], 0);
        if (!(time >= 0 && time < 10000))
            throw Error("A skeleton's motion " + animation.name + " has a key at no time");
        animation.duration = std::max(animation.duration, time);
        return time;
    };
    forEntries(record["bones"], [&](const Text& bone, const Value& timelines) {
        const int target = boneNamed(bone);
        readTimeline(animation, Change::Turn, target, timelines["rotate"]);
        readTimeline(animation, Change::Move, target, timelines["translate"]);
        readTimeline(animation, Change::Scale, target, timelines["scale"]);
        readTimeline(animation, Change::Shear, target, timelines["shear"]);
    });
    forEntries(record["slots"], [&](const Text& name, const Value& timelines) {
        const int target = slotNamed(name);
        readTimeline(animation, Change::Color, target, timelines["color"]);
        forEach(timelines["attachment"], [&](const Value& key) {
            const auto& known = slots[target].attachments;
            const auto found = known.find(key["name"].view());
            animation.attachments.push_back({ timeOf(key), target, found != known.end() ? &found->second : nullptr });
        });
    });
    for (const Timeline& timeline : animation.timelines)
        animation.duration = std::max(animation.duration, timeline.keys.back().time);
    std::ranges::stable_sort(animation.attachments, {}, &Animation::Change::time);

    // Each key lists only what moves, by how many places; the others keep their order around that.
    forEach(record.has("drawOrder") ? record["drawOrder"] : record["draworder"], [&](const Value& key) {
        constexpr std::uint16_t none = 0xFFFF;
        std::vector<std::uint16_t> order(slots.size(), none);
        std::vector<bool> isPlaced(slots.size());
        forEach(key["offsets"], [&](const Value& offset) {
            const int slot = slotNamed(offset["slot"]);
            const double place = slot + offset["offset"].number();
            if (!(place >= 0 && place < static_cast<double>(slots.size())) || isPlaced[slot]
                || order[static_cast<std::size_t>(place)] != none)
                throw Error("A skeleton's motion " + animation.name + " puts parts where there is no place");
            order[static_cast<std::size_t>(place)] = static_cast<std::uint16_t>(slot);
            isPlaced[slot] = true;
        });
        std::uint16_t rest = 0;
        for (std::uint16_t& slot : order)
            if (slot == none) {
                while (isPlaced[rest])
                    ++rest;
                slot = rest++;
            }
        animation.orders.emplace_back(timeOf(key), std::move(order));
    });
    std::ranges::stable_sort(animation.orders, {}, &std::pair<double, std::vector<std::uint16_t>>::first);

    forEach(record["events"], [&](const Value& key) {
        const Text event = key["name"].toText();
        const auto value = [&](const char* name) { return key.has(name) ? key[name] : knownEvents[event][name]; };
        animation.events.push_back({ timeOf(key), event, value("int").integer(), numberOr(value("float"), 0),
            value("string").isText() ? value("string").text() : Text("") });
    });
    std::ranges::stable_sort(animation.events, {}, &Event::time);
    animations.push_back(std::move(animation));
}

void SkeletonData::readTimeline(Animation& animation, Change change, int target, const Value& records)
{
    Timeline timeline{ change, target, {} };
    forEach(records, [&](const Value& record) {
        Key key{ numberOr(record["time"], 0), {}, curveOf(record) };
        if (!(key.time >= 0 && key.time < 10000) || (!timeline.keys.empty() && key.time < timeline.keys.back().time))
            throw Error("A skeleton's motion " + animation.name + " has keys in disorder");
        if (change == Change::Turn) {
            const double former = timeline.keys.empty() ? 0 : timeline.keys.back().values[0];
            key.values[0] = record.has("value") // An angle takes the shorter way round.
                ? numberOr(record["value"], 0)
                : former + std::remainder(numberOr(record["angle"], 0) - former, 360);
        } else if (change == Change::Color) {
            const auto [color, alpha] = colorOf(record["color"]);
            key.values = { static_cast<double>(color >> 16 & 0xFF), static_cast<double>(color >> 8 & 0xFF),
                static_cast<double>(color & 0xFF), alpha };
        } else {
            const Point point = pointOr(record, "x", "y", change == Change::Scale ? 1 : 0);
            key.values = { point.x, point.y };
        }
        timeline.keys.push_back(key);
    });
    if (!timeline.keys.empty())
        animation.timelines.push_back(std::move(timeline));
}

int SkeletonData::curveOf(const Value& key)
{
    const Value& curve = key["curve"];
    if (curve == "stepped")
        return Key::stepped;
    std::array<double, 4> handles;
    if (curve.as<List>())
        handles = { curve[0].number(), curve[1].number(), curve[2].number(), curve[3].number() };
    else if (curve.isNumber())
        handles = { curve.number(), numberOr(key["c2"], 0), numberOr(key["c3"], 1), numberOr(key["c4"], 1) };
    else
        return Key::linear;
    if (!std::ranges::all_of(handles, [](double handle) { return std::isfinite(handle); }))
        return Key::linear;
    const auto [place, isNew] = m_curves.emplace(handles, static_cast<int>(curves.size()));
    if (isNew)
        curves.emplace_back(handles[0], handles[1], handles[2], handles[3]);
    return place->second;
}

int SkeletonData::boneNamed(const Value& name) const
{
    const auto found = std::ranges::find(bones, name.toText().view(), &Bone::name);
    if (found == bones.end())
        throw Error("A skeleton has no bone " + name.toText().string());
    return static_cast<int>(found - bones.begin());
}

int SkeletonData::slotNamed(const Value& name) const
{
    const auto found = std::ranges::find(slots, name.toText().view(), &Slot::name);
    if (found == slots.end())
        throw Error("A skeleton has no slot " + name.toText().string());
    return static_cast<int>(found - slots.begin());
}

const SkeletonData::Animation* SkeletonData::find(std::string_view name) const
{
    const auto found = std::ranges::find(animations, name, &Animation::name);
    return found != animations.end() ? &*found : nullptr;
}

Ref<List> SkeletonData::animationNames() const
{
    const Ref<List> names = list();
    for (const Animation& animation : animations)
        names->add(animation.name);
    return names;
}
