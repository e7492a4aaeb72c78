// Clips that are shown, stopped and played together, and go together.

#pragma once

#include "assets/atlas/SwfSprite.h"

class ClipGroup : public Sprite {
public:
    void destroyF() { dispose(); }
    void addMC(const Ref<SwfSprite>& clip); // Adds one more to show, stop and play.
    void stopF();
    void playF();

    bool End = false; // True once it has gone.

protected:
    Ref<List> m_clips = list();
};

template <>
Class& classOf<ClipGroup>();
