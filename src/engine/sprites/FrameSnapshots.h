// Pictures of single frames of a clip, for silhouettes and after-images. All sprites of the clip share them.

#pragma once

#include "display/quad.h"

#include <map>

class QMovieClip;

class FrameSnapshots final : public Object {
public:
    struct Snapshot {
        Ref<Texture> texture;
        Point place; // Its corner in the clip.
        double scale; // Points of the texture for each unit of the clip.
        Ref<DisplayObject> image; // The clip's only picture, which needs no snapshot; null otherwise.
    };

    static Ref<FrameSnapshots> of(const Value& clipRecord); // They last as long as somebody has them.
    ~FrameSnapshots() override;
    bool isOf(const Value& clipRecord) const { return m_record == clipRecord; }
    const Snapshot* take(QMovieClip&, double scale); // Of what the clip shows now; null when that is nothing.

private:
    struct Entry {
        Snapshot snapshot;
        int age;
    };
    Value m_record;
    std::map<int, Entry> m_frames;
    int m_count = 0; // Those that were made so far.
};

template <>
Class& classOf<FrameSnapshots>();
