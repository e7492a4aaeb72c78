// Plays skeletons in a sprite's children whose names begin with "skel_". Each lies in three files in the package,
// "assets/Source_Skel/NAME.atlas", ".json" and ".png", where NAME follows in the child's name, or in that of its symbol
// behind "spr_Skel_". It loops its first motion.

#pragma once

#include "assets/atlas/SwfSprite.h"
#include "display/skeleton/animated_skeleton.h"

#include <deque>

class MyViewSkelController final : public Object {
public:
    void construct(const Ref<SwfSprite>& sprite);
    void destroyF(); // Destroys the children, too.

private:
    void next();
    void read(const Value& files); // `files`: atlas, data and picture.
    void show();

    std::vector<Ref<SwfSprite>> m_places;
    std::deque<Ref<SwfSprite>> m_waiting; // The first is being served.
    std::map<std::string, Ref<SkeletonData>> m_skeletons; // The data by name; null for one that can't be had.
    std::vector<Ref<AnimatedSkeleton>> m_shown;
};

template <>
Class& classOf<MyViewSkelController>();
