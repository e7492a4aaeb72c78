/*
 * Plays one motion of a skeleton and draws the pose that belongs to its time. Advancing merely
 * sets the time and tells listeners which events were passed; the pose is computed when bounds or
 * drawing ask for it, and kept until the time is set again. It starts from the resting values,
 * applies the motion's timelines, then chains the bones' matrices from parent to child, through
 * which the attachments' corners are placed. With listeners present, a motion must be set before
 * show is called.
 */
#include "display/skeleton/animated_skeleton.h"

#include "device/device.h"

#include <numbers>
#include <numeric>

REFLECT(
    AnimatedSkeleton, DisplayObject, setAnimation, advanceTime, timeScale, addSkelEventListener, readonly(skeleton));

void AnimatedSkeleton::construct(const Ref<SkeletonData>& data)
{
    if (!data)
        throw Error("An animated skeleton needs its data");
    m_data = data;
}

void AnimatedSkeleton::dispose()
{
    m_listeners.clear();
    DisplayObject::dispose();
}

void AnimatedSkeleton::setAnimation(const Text& name, bool loops)
{
    const SkeletonData::Animation* animation = m_data->find(name);
    // Thrown before anything changes, so the motion that was playing goes on.
    if (!animation)
        throw Error("A skeleton has no motion " + name.string());
    m_animation = animation;
    m_loops = loops;
    // Earlier than any event at 0, so that such an event is told on the first advance and not left
    // out.
    m_told = -1;
    move(0);
}

void AnimatedSkeleton::addSkelEventListener(const Function& listener)
{
    if (listener && std::ranges::find(m_listeners, listener) == m_listeners.end())
        m_listeners.push_back(listener);
}

void AnimatedSkeleton::color(unsigned color)
{
    m_color = color;
    requireRedraw();
}

// Time

void AnimatedSkeleton::advanceTime(double seconds)
{
    if (!m_animation)
        return;
    // A listener may let go of the last reference to this figure, so it is held until the end.
    const Ref<AnimatedSkeleton> kept = this;
    const SkeletonData::Animation* const animation = m_animation;
    const double duration = animation->duration, former = m_time;
    // A negative step counts as none: time does not run backwards here.
    const double time = former + std::max(seconds * m_timeScale, 0.0);
    // A motion that loops without a length is complete whenever it is advanced.
    const bool isComplete = seconds > 0 && time >= duration && (m_loops || former < duration);
    if (!isComplete) {
        move(time);
        return tell(m_told, time);
    }
    // With a length of 2, going from 1.9 by 0.3 rests at 0.2: events after 1.9 up to 2 are told,
    // then those from the start up to 0.2. A step over several lengths still tells the start once
    // and completes once. A length of 0 must not reach fmod.
    const double rest = !m_loops ? time : duration > 0 ? std::fmod(time, duration) : 0;
    move(rest);
    tell(m_told, duration);
    // The time is compared too, as a listener may have begun the same motion anew.
    if (m_loops && m_animation == animation && m_time == rest) // No listener has begun another motion.
        tell(-1, rest);
    onAnimationComplete();
}

// Events at `since` itself are left out and those at `seconds` are told, so successive calls can
// pass the former time without telling one twice. The time is not wrapped, even for a motion that
// loops.
void AnimatedSkeleton::show(double seconds, double since)
{
    move(std::max(seconds, 0.0));
    tell(since, m_time);
}

void AnimatedSkeleton::move(double time)
{
    m_time = time;
    m_isPosed = false;
    requireRedraw();
}

void AnimatedSkeleton::tell(double since, double until)
{
    // Set before the listeners run: one that calls setAnimation resets it to -1, and that must
    // last.
    m_told = until;
    if (m_listeners.empty() || m_animation->events.empty())
        return;
    const Ref<AnimatedSkeleton> kept = this;
    const std::vector<Function> listeners = m_listeners; // Listeners may go meanwhile.
    for (const SkeletonData::Event& event : m_animation->events)
        if (event.time > since && event.time <= until) {
            const Value told = record({ { "data",
                record({ { "name", event.name }, { "intValue", event.intValue }, { "floatValue", event.floatValue },
                    { "stringValue", event.stringValue } }) } });
            for (const Function& listener : listeners)
                listener(0, told);
        }
}

// Pose

// The pose depends on the motion and its time alone, not on what was shown before.
void AnimatedSkeleton::pose() const
{
    // Setting the flag here is enough, as whatever changes the time goes through move, which takes
    // it back.
    if (std::exchange(m_isPosed, true))
        return;
    m_bones.clear();
    for (const SkeletonData::Bone& bone : m_data->bones)
        m_bones.push_back({ bone.place, bone.scale, bone.shear, bone.turn });
    m_slots.clear();
    for (const SkeletonData::Slot& slot : m_data->slots) {
        // 0xFF8000 gives 255, 128 and 0.
        const auto channel = [&](int shift) { return static_cast<double>(slot.color >> shift & 0xFF); };
        m_slots.push_back({ { channel(16), channel(8), channel(0), slot.alpha }, slot.attachment });
    }
    m_order.resize(m_slots.size());
    std::iota(m_order.begin(), m_order.end(), std::uint16_t());
    if (m_animation) {
        for (const SkeletonData::Timeline& timeline : m_animation->timelines)
            apply(timeline);
        // Later entries replace earlier ones, so the list has to be in order of time. An
        // attachment of null leaves the slot empty. The orders below work likewise.
        for (const auto& change : m_animation->attachments)
            if (change.time <= m_time)
                m_slots[change.slot].attachment = change.attachment;
        for (const auto& [time, order] : m_animation->orders)
            if (time <= m_time)
                m_order = order;
    }
    m_places.clear();
    for (std::size_t index = 0; index < m_bones.size(); ++index) {
        const Bone& bone = m_bones[index];
        constexpr double degree = std::numbers::pi / 180;
        // The directions of the bone's two axes. A turn of 30 without shear gives 30 and 120
        // degrees; shear tilts each axis by itself.
        const double across = (bone.turn + bone.shear.x) * degree, up = (bone.turn + 90 + bone.shear.y) * degree;
        const Matrix place{ std::cos(across) * bone.scale.x, std::sin(across) * bone.scale.x,
            std::cos(up) * bone.scale.y, std::sin(up) * bone.scale.y, bone.place.x, bone.place.y };
        const int parent = m_data->bones[index].parent;
        static constexpr Matrix upright{ 1, 0, 0, -1 }; // The display's y goes down.
        // A parent must stand before its children in the data, or its place would not be there
        // yet. Bones without a parent are flipped, and their descendants inherit that.
        m_places.push_back((parent < 0 ? upright : m_places[parent]) * place);
    }
}

void AnimatedSkeleton::apply(const SkeletonData::Timeline& timeline) const
{
    const std::vector<SkeletonData::Key>& keys = timeline.keys;
    // The first key later than now; the one before it is in force. After the last key its values
    // simply hold.
    const auto next = std::ranges::upper_bound(keys, m_time, {}, &SkeletonData::Key::time);
    if (next == keys.begin())
        return; // The timeline has not begun.
    const SkeletonData::Key& key = *std::prev(next);
    std::array<double, 4> values = key.values;
    if (next != keys.end() && key.curve != SkeletonData::Key::stepped) {
        // The next key is later than now and this one is not, so the divisor is above zero. With
        // keys of 10 at 1 and 30 at 3, the time 1.5 gives a share of 0.25 and so 15, unless a
        // curve bends the share.
        double share = (m_time - key.time) / (next->time - key.time);
        if (key.curve >= 0)
            share = m_data->curves[key.curve](share);
        for (std::size_t index = 0; index < values.size(); ++index)
            values[index] += (next->values[index] - values[index]) * share;
    }
    if (timeline.change == SkeletonData::Change::Color) {
        m_slots[timeline.target].color = values;
        return;
    }
    // The target is a slot for colours and a bone for the rest. Colours replace the resting value,
    // while a bone's keys are relative to it: turn, move and shear add, scale multiplies.
    const SkeletonData::Bone& still = m_data->bones[timeline.target];
    Bone& bone = m_bones[timeline.target];
    const Point point{ values[0], values[1] };
    if (timeline.change == SkeletonData::Change::Turn)
        bone.turn = still.turn + point.x;
    else if (timeline.change == SkeletonData::Change::Move)
        bone.place = still.place + point;
    else if (timeline.change == SkeletonData::Change::Scale)
        bone.scale = { still.scale.x * point.x, still.scale.y * point.y };
    else
        bone.shear = still.shear + point;
}

template <class Action>
void AnimatedSkeleton::forCorners(
    const SkeletonData::Slot& slot, const SkeletonData::Attachment& attachment, const Action& action) const
{
    // One list of pulls serves all corners in turn, so this runs on from corner to corner and is
    // not reset.
    auto pull = attachment.pulls.begin();
    for (const SkeletonData::Attachment::Corner& corner : attachment.corners) {
        Point place;
        for (std::uint32_t count = corner.pulls; count > 0; --count, ++pull) {
            const Point pulled = m_places[pull->bone < 0 ? slot.bone : pull->bone] * pull->place;
            // The weights are used as they are, and should add up to 1. Pulled to 10 by 0.75 and
            // to 20 by 0.25, a corner lands at 12.5.
            place = { place.x + pulled.x * pull->weight, place.y + pulled.y * pull->weight };
        }
        action(place, corner.region);
    }
}

void AnimatedSkeleton::addBounds(Bounds& bounds, const Matrix& matrix) const
{
    pose();
    for (std::size_t index = 0; index < m_slots.size(); ++index)
        if (const SkeletonData::Attachment* attachment = m_slots[index].attachment)
            forCorners(m_data->slots[index], *attachment,
                [&](const Point& place, const Point&) { bounds.add(matrix * place); });
}

// The figure takes as few meshes as its pages and blend modes allow: mostly one.
void AnimatedSkeleton::draw(Painter& painter)
{
    pose();
    const BlendMode* const outer = painter.state.blend;
    const Texture* page = nullptr;
    const auto finish = [&] {
        if (!m_triangles.empty())
            painter.mesh(m_corners, m_triangles, { .texture = page, .color = m_color });
        m_corners.clear();
        m_triangles.clear();
    };
    for (const std::uint16_t index : m_order) {
        const Slot& slot = m_slots[index];
        const SkeletonData::Slot& still = m_data->slots[index];
        if (!slot.attachment || !(slot.color[3] > 0))
            continue;
        const SkeletonData::Attachment& attachment = *slot.attachment;
        const BlendMode* const blend = still.blend ? still.blend : outer;
        // A mesh has one page and one blend mode, and 16-bit places limit its corners. What was
        // collected must go out before the blend mode changes, as it belongs to the former one.
        if (attachment.page.get() != page || blend != painter.state.blend
            || m_corners.size() + attachment.corners.size() > 0xFFFF) {
            finish();
            page = attachment.page.get();
            painter.state.blend = blend;
        }
        const auto channel = [&](int place, int shift) {
            // The two colours multiply: 200 in the slot and 0x80 in the attachment give 100.
            const double own = (attachment.color >> shift & 0xFF) / 255.0;
            return static_cast<unsigned>(std::clamp(slot.color[place] * own, 0.0, 255.0) + 0.5) << shift;
        };
        const unsigned color = channel(0, 16) | channel(1, 8) | channel(2, 0);
        const double alpha = slot.color[3] * attachment.alpha;
        // An attachment's triangles count from its own first corner. After 8 corners, its 0, 1, 2
        // become 8, 9, 10.
        const auto first = static_cast<std::uint16_t>(m_corners.size());
        forCorners(still, attachment, [&](const Point& place, const Point& region) {
            m_corners.push_back({ place, region, color, alpha });
        });
        for (const std::uint16_t corner : attachment.triangles)
            m_triangles.push_back(first + corner);
    }
    // The last mesh is still waiting, and needs its own blend mode until it is out.
    finish();
    painter.state.blend = outer;
}
