// What follows a sprite through the world: the mark of a task above him, a light at his feet, and what is heard of him.

#pragma once

#include "display/event.h"
#include "object/list.h"

#include <vector>

class QGameSprite;
class QMovieClip;

class SpriteFollowers {
public:
    void light(); // Shines on the ground around him from now on.
    void setFollowTipD(const Ref<QMovieClip>& mark);
    Ref<QMovieClip> topLight; // Both are null without one.
    Ref<QMovieClip> followTipD;

    void addAroundSound(const Value& told); // { arr: the sources of a frame }

protected:
    explicit SpriteFollowers(QGameSprite& sprite) : m_sprite(sprite) { }
    ~SpriteFollowers();
    void showMission();
    void moveFollowers();
    void forgetFollowers();

private:
    QGameSprite& m_sprite;
    std::vector<Value> m_sounds; // Lists of what the world plays.
};
