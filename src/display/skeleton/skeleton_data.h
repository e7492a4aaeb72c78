// A skeleton as it hangs, and the motions that it knows. All figures of a kind share it.
//
// It is read from the JSON that editors of skeletons export: bones, slots, region and mesh attachments, and timelines
// that turn, move, scale and shear bones, tint slots, change their attachments and order, and tell events. Lengths go
// up and turns counterclockwise there, and so they are kept here.

#pragma once

#include "display/blend_mode.h"
#include "display/skeleton/skeleton_atlas.h"

#include <array>

class SkeletonData final : public Object {
public:
    void construct(const Value& json, const Ref<SkeletonAtlas>&); // Throws an Error for one that can't be read.
    void dispose() { m_atlas->dispose(); } // Disposes of the pictures.

    struct Bone {
        std::string name;
        int parent = -1; // The parent's index, which is lower than the bone's own.
        Point place;
        Point scale{ 1, 1 };
        Point shear; // Degrees
        double turn = 0; // Degrees
    };

    // What a slot shows: corners that follow one bone, or several by their weights.
    struct Attachment {
        struct Corner {
            Point region; // 0 to 1 of the page.
            std::uint32_t pulls = 1; // The number of Attachment::pulls for this corner, behind those of the last one.
        };
        struct Pull {
            Point place; // The place seen from the bone.
            int bone; // -1: the slot's bone.
            double weight;
        };
        Ref<Texture> page;
        std::vector<Corner> corners;
        std::vector<Pull> pulls;
        std::vector<std::uint16_t> triangles;
        unsigned color = 0xFFFFFF;
        double alpha = 1;
    };

    struct Slot {
        std::string name;
        int bone = 0;
        unsigned color = 0xFFFFFF;
        double alpha = 1;
        const BlendMode* blend = nullptr; // Null: that of the whole figure.
        const Attachment* attachment = nullptr;
        std::map<std::string, Attachment, std::less<>> attachments;
    };

    // The way from one key to the next.
    class Curve {
    public:
        Curve(double x1, double y1, double x2, double y2); // The two handles.
        double operator()(double share) const;

    private:
        static constexpr int steps = 24;
        std::array<double, steps + 1> m_values;
    };
    struct Key {
        double time;
        std::array<double, 4> values; // Degrees; x and y; red, green, blue and alpha.
        int curve; // An index in `curves`, or one of these:
        static constexpr int linear = -1;
        static constexpr int stepped = -2;
    };
    enum class Change { Turn, Move, Scale, Shear, Color };
    struct Timeline {
        Change change;
        int target; // Bone or slot.
        std::vector<Key> keys;
    };
    struct Event {
        double time;
        Text name;
        int intValue;
        double floatValue;
        Text stringValue;
    };
    struct Animation {
        std::string name;
        double duration = 0; // Seconds, until the last key.
        std::vector<Timeline> timelines;
        struct Change {
            double time;
            int slot;
            const Attachment* attachment;
        };
        std::vector<Change> attachments; // The changes in the order of their times, as all that follows.
        std::vector<std::pair<double, std::vector<std::uint16_t>>> orders; // Slots from the back to the front.
        std::vector<Event> events;
    };
    const Animation* find(std::string_view name) const; // Null if there is none.
    Ref<List> animationNames() const; // The names in the order of `animations`.

    std::vector<Bone> bones;
    std::vector<Slot> slots; // The slots from the back to the front.
    std::vector<Animation> animations;
    std::vector<Curve> curves;

private:
    void readBones(const Value&);
    void readSlots(const Value&);
    void readAttachments(const Value& skin, const SkeletonAtlas&);
    void readAnimation(const Text& name, const Value& animation, const Value& events);
    void readTimeline(Animation&, Change, int target, const Value& keys);
    int curveOf(const Value& key);
    int boneNamed(const Value& name) const;
    int slotNamed(const Value& name) const;

    Ref<SkeletonAtlas> m_atlas;
    std::map<std::array<double, 4>, int> m_curves; // The index in `curves` for each pair of handles, for reading.
};

template <>
Class& classOf<SkeletonData>();
