// What follows a sprite through the world: his words, the mark of a task above him, a light at his feet, and what is
// heard of him.

#pragma once

#include "display/event.h"
#include "object/list.h"

#include <vector>

class QGameSprite;
class QMovieClip;
class TalkBubbleLogic;

class SpriteFollowers {
public:
    void light(); // Shines on the ground around him from now on.
    void setFollowTipD(const Ref<QMovieClip>& mark);
    Ref<QMovieClip> topLight; // Both are null without one.
    Ref<QMovieClip> followTipD;

    // Without a direction the bubble looks for room by itself. `autoHide`: milliseconds.
    void talkBubble(const Text& text, double maxW = 400, const Text& name = nullptr, bool isKeep = false,
        int direction = 0, double autoHide = 0);
    void hiddenBubble();
    Value talkObj; // { name } of who speaks, if nothing else is said.

    void addAroundSound(const Value& told); // { arr: the sources of a frame }

protected:
    explicit SpriteFollowers(QGameSprite&);
    ~SpriteFollowers();
    void showMission();
    void orderMark(); // In front of him, wherever he is now.
    void moveFollowers();
    void forgetFollowers();

private:
    void stopWaiting();

    QGameSprite& m_sprite;
    Function m_onFrames; // Shows the mark of a task as soon as his frames are there. Null when they are.
    std::vector<Value> m_sounds; // Lists of what the world plays.
    Ref<TalkBubbleLogic> m_speech; // Null until he speaks.
    int m_speechTimer = 0;
};
