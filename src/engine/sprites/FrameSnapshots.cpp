#include "engine/sprites/FrameSnapshots.h"

#include "engine/movie/QMovieClip.h"
#include "engine/movie/QTexture.h"

REFLECT(FrameSnapshots, Object);

static std::map<const Object*, FrameSnapshots*> snapshots; // By the records of their clips. Each one takes itself out.

Ref<FrameSnapshots> FrameSnapshots::of(const Value& clipRecord)
{
    if (const auto known = snapshots.find(clipRecord.object()); known != snapshots.end())
        return known->second;
    const Ref<FrameSnapshots> made = make<FrameSnapshots>();
    made->m_record = clipRecord;
    snapshots[clipRecord.object()] = made.get();
    return made;
}

FrameSnapshots::~FrameSnapshots() { snapshots.erase(m_record.object()); }

const FrameSnapshots::Snapshot* FrameSnapshots::take(QMovieClip& clip, double scale)
{
    const int frame = clip.currentFrame();
    if (const auto known = m_frames.find(frame); known != m_frames.end()) {
        const auto* drawn = dynamic_cast<const QRenderTexture*>(known->second.snapshot.texture.get());
        if (!drawn || !drawn->isDispose())
            return &known->second.snapshot;
    }
    const Value made = clip.getCurrTexture(scale);
    const Ref<Texture> texture = made["t"].as<Texture>();
    if (!texture)
        return nullptr;
    if (constexpr std::size_t most = 100, surplus = 15; m_frames.size() >= most) {
        const int oldest = m_count - static_cast<int>(most - surplus); // Whoever still shows one keeps its texture.
        std::erase_if(m_frames, [&](const auto& entry) { return entry.second.age < oldest; });
    }
    const Ref<DisplayObject> image = made["img"].as<DisplayObject>();
    const double drawn = made["s"].number(), own = image ? 1 / drawn : drawn;
    Entry& entry = m_frames[frame];
    entry = { { texture, { made["x"].number(), made["y"].number() }, own, image }, m_count++ };
    return &entry.snapshot;
}
