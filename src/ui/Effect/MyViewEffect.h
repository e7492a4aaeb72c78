// Brings the children of a screen into their places when it opens, or out of them when it closes.
//
// Settings by the name of the child: "x", "y" how far it comes from or goes, "alpha", "scale" what it has there, "time"
// in seconds, "缓动" the easing, "startTime" (opening) and "startTime2" (closing) how long it waits, "startWaite"
// {property: number to add, or Boolean} while it waits, or after it has gone. "mc" with "swf": this clip plays in its
// place.

#pragma once

#include "display/container.h"
#include "display/tween.h"
#include "ui/MyView/MyMC.h"

class MyViewEffect final : public Object {
public:
    static inline double timeDefault = 0.5;

    // `onEnd` comes once, when all have arrived; before this returns if there is nothing to move.
    void construct(const Ref<Container>& view, const Function& onEnd, const Value& settings, bool 入场 = true);
    void destroyF(); // Ends it at once. What moves goes on to its place.

private:
    struct Playing {
        Ref<DisplayObject> child;
        Value entry;
        Ref<MyMC> clip;
    };

    void begin(const Text& name);
    void play(const Text& name, const Ref<DisplayObject>& child, const Value& entry);
    void move(const Text& name, const Ref<DisplayObject>& child, const Value& entry);
    void onMoved(const Text& name, const Ref<DisplayObject>& child, const Value& entry);
    void onFrame();
    void endIfDone();

    Ref<Container> m_view;
    Function m_onEnd;
    Ref<Map> m_settings; // Null once it has ended.
    bool m_isOpening = true;
    bool m_isStarting = true;
    std::map<std::string, Ref<Tween>, std::less<>> m_moving; // Null for a child that waits.
    std::vector<Playing> m_playing;
    Ref<MainManagerOne> m_frames; // Set while clips play.
};

template <>
Class& classOf<MyViewEffect>();
