// Lets somebody on the floor of a world speak: a bubble appears above him, goes with him and stays in view. One speaks
// at a time, but for bubbles that are kept.
//
//     speech = make<TalkBubbleLogic>(guard);
//     speech->talkBubble("Who goes there?", 400);

#pragma once

#include "engine/world/effects/TalkBubble.h"

class InterfaceWorldFloorDisplay;

class TalkBubbleLogic final : public Object {
public:
    void construct(const Ref<DisplayObject>& speaker); // Throws for one that stands on no floor.
    void dispose();

    void talkBubble(const Text& text, double maxW = 400, const Text& name = nullptr, bool isKeep = false,
        int direction = 1, bool isAutoPosition = true);
    void flushPosition();
    void hidden();
    static void closeParent(); // The one who speaks now falls silent,
    static void hiddenAll(); // or all, also those who are kept.

    static Ref<List> arr; // Those who speak, or will when their bubble is there.
    Ref<TalkBubble> tb;

private:
    void show(bool isKeep);
    void leave();
    void fade(double alpha, double sinks);
    Point anchor() const;
    void keepInView();

    Ref<DisplayObject> m_speaker;
    InterfaceWorldFloorDisplay* m_place = nullptr; // The same one.
    double m_height = 0;
    bool m_isAutoPosition = true;
    Ref<Container> m_world; // The one in which he is heard.
};

template <>
Class& classOf<TalkBubbleLogic>();
