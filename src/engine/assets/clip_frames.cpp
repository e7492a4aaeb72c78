#include "engine/assets/clip_frames.h"

int countOf(const Value& number)
{
    const double count = number.number();
    if (count > mostFrames)
        throw Error("A clip has too many frames");
    return count > 0 ? static_cast<int>(count) : 0;
}

Matrix matrixOf(const Value& entry) { return Matrix::fromValue(entry["matrix"]); }

static double numberOr(const Value& value, double usual) { return value.isAbsent() ? usual : value.number(); }

static void limit(int entries)
{
    if (entries > mostEntries)
        throw Error("A clip has too many layers and areas");
}

static int spreadAreas(const Value& clip)
{
    int made = 0;
    const Value areas = clip["areaObject"];
    if (!areas.as<Map>() || areas["isParse"])
        return 0;
    const Ref<List> frames = areas.as<Map>()->keys(); // The frames so far: more come while areas spread.
    for (const Value frame : *frames) {
        const auto* own = areas[frame].as<List>();
        std::vector<Value> records = own ? own->items : std::vector<Value>();
        std::ranges::reverse(records); // The last one first.
        for (const Value& area : records) {
            const int count = countOf(area["fNum"]);
            limit(made += count);
            if (auto* record = area.as<Map>())
                record->remove("fNum"); // The area must not spread again in later frames.
            for (int next = 1; next <= count; ++next) {
                const Value later = frame.number() + next;
                if (!areas[later].as<List>())
                    areas.set(later, list());
                areas[later].as<List>()->add(area);
            }
        }
    }
    areas.set("isParse", true);
    return made;
}

static void spreadActions(const Value& clip)
{
    const auto* actions = clip["scriptObj"].as<Map>();
    if (!actions)
        return;
    const Ref<Map> spread = record();
    for (const auto& [frame, action] : *actions) {
        const int count = countOf(action["frameNum"]);
        for (int next = 0; next <= count; ++next)
            spread->set(frame.number() + next, action);
    }
    clip.set("scriptObj", spread);
}

Value frameAfter(const Value& keyframe, int frames)
{
    const auto moved = [&](const char* change) { return numberOr(keyframe.get(change), 0) * frames; };
    const Value alpha = keyframe["mal"];
    bool isStill = numberOr(alpha, 0) == 0;
    for (const char* change : { "ma", "mb", "mc", "md", "mx", "my" })
        isStill = isStill && numberOr(keyframe.get(change), 0) == 0;
    if (isStill)
        return keyframe;
    const Matrix from = matrixOf(keyframe);
    const Matrix matrix{ from.a - moved("ma"), from.b - moved("mb"), from.c - moved("mc"), from.d - moved("md"),
        from.tx - moved("mx"), from.ty - moved("my") };
    return record({ { "libName", keyframe["libName"] }, { "matrix", matrix },
        { "al", numberOr(alpha, 0) == 0 ? 1.0 : numberOr(keyframe["al"], 1) - moved("mal") },
        { "keyframe", keyframe } });
}

static void prepare(const Value& keyframe, const Value& former)
{
    if (!keyframe["text"].isAbsent()) {
        keyframe.set("matrix", Matrix{ 1, 0, 0, 1, keyframe["x"].number(), keyframe["y"].number() });
        return;
    }
    if (keyframe["libName"].isAbsent() && !keyframe["x"].isAbsent() && !former["libName"].isAbsent())
        keyframe.set("libName", former["libName"]);
    if (keyframe["libName"].isAbsent())
        return;
    const auto number = [&](const char* key, double usual) { return numberOr(keyframe.get(key), usual); };
    Point place{ number("x", 0), number("y", 0) }, pivot{ -number("cx", 0), -number("cy", 0) };
    Ref<Map> solid;
    for (const char* key : { "scaleX", "scaleY", "scaleZ", "rotationX", "rotationY", "rotationZ" })
        if (keyframe.has(key) && !solid)
            solid = record({ { "x", place.x }, { "y", place.y }, { "cx", pivot.x }, { "cy", pivot.y },
                { "scaleX", number("scaleX", 1) }, { "scaleY", number("scaleY", 1) }, { "scaleZ", number("scaleZ", 1) },
                { "rotationX", number("rotationX", 0) }, { "rotationY", number("rotationY", 0) },
                { "rotationZ", number("rotationZ", 0) } });
    if (solid) {
        keyframe.set("obj3d", solid);
        place = pivot = {};
    }
    for (const auto& [key, usual] :
        std::initializer_list<std::pair<const char*, double>>{ { "al", 1 }, { "r", 0 }, { "sx", 1 }, { "sy", 1 } })
        keyframe.set(key, number(key, usual));
    keyframe.set("cx", pivot.x + 0.0);
    keyframe.set("cy", pivot.y + 0.0);
    keyframe.set("matrix", Matrix{ number("a", 1), number("b", 0), number("c", 0), number("d", 1), place.x, place.y });
}

// What a library that was expanded before it was stored has between this keyframe and the next, the last one first.
static void addExpanded(List& frames, const Value& keyframe)
{
    const auto* between = keyframe["f_arr"].as<List>();
    if (!between || !keyframe["frameNum"].isAbsent())
        return;
    for (auto entry = between->items.rbegin(); entry != between->items.rend(); ++entry) {
        if (auto* moved = entry->as<Map>(); moved && *entry != keyframe)
            moved->set("keyframe", keyframe);
        frames.add(*entry);
    }
}

static Ref<List> framesOf(const Value& layer)
{
    const Ref<List> frames = list();
    Value former;
    if (const auto* keyframes = layer.as<List>())
        for (const Value& keyframe : keyframes->items) {
            if (!keyframe.as<Map>())
                continue;
            const int count = countOf(keyframe["frameNum"]);
            if (frames->length() + count >= mostFrames)
                throw Error("A clip has too many frames");
            if (keyframe["matrix"].isAbsent())
                prepare(keyframe, former);
            frames->add(keyframe);
            for (int frame = 1; frame <= count; ++frame)
                frames->add(frameAfter(keyframe, frame));
            addExpanded(*frames, keyframe);
            // The keyframe's way of changing stays: another layer may have the same keyframe.
            for (const char* spent : { "x", "y", "a", "b", "c", "d", "scaleX", "scaleY", "scaleZ", "rotationX",
                     "rotationY", "rotationZ", "f_arr" })
                keyframe.as<Map>()->remove(spent);
            former = keyframe;
        }
    return frames;
}

int expandClip(const Value& clip)
{
    if (!clip.as<Map>() || clip["isParse"])
        return 0;
    clip.set("isParse", true);
    int made = spreadAreas(clip);
    spreadActions(clip);
    const auto* layers = clip["layers"].as<List>();
    std::vector<Ref<List>> all;
    if (layers)
        for (const Value& layer : layers->items) {
            all.push_back(framesOf(layer));
            limit(made += all.back()->length());
        }
    const Ref<Map> frames = record();
    const int count = countOf(clip["totalFrame"]);
    if (static_cast<double>(count) * static_cast<double>(all.size() + 1) > mostEntries)
        limit(mostEntries + 1);
    made += count * static_cast<int>(all.size() + 1);
    for (int index = 0; layers && index < count; ++index) {
        const Ref<List> shown = list();
        for (const Ref<List>& layer : all)
            shown->add(layer->at(index));
        const Ref<Map> frame = record({ { "frame", shown } });
        for (const auto& [key, table] : std::initializer_list<std::pair<const char*, const char*>>{
                 { "area", "areaObject" }, { "effect", "effects" }, { "fmo", "frameMoveObj" },
                 { "scriptObj", "scriptObj" }, { "soundObj", "soundObj" } })
            if (const Value there = clip.get(table)[index]; !there.isAbsent())
                frame->set(key, there);
        frames->set(index, frame);
    }
    clip.set("frameLayer", frames);
    clip.as<Map>()->remove("layers");
    return made;
}
