// A fighter's figure, as the rules of the fight know it. This one is never seen, and whatever it should play is over:
// the stage gives those fighters another one whom it shows.

#pragma once

#include "object/class.h"

class Fight_Buff;

class FightFigure : public Object {
public:
    virtual void destroyF() { retire(); }

    virtual bool hasClip() const { return false; } // True: its frames are to be waited for.
    virtual void show(const Text& /*url*/, const Text& /*library*/) { } // A clip, from its first frame, standing still.
    virtual void rebuild() { } // The fighter has changed his shape.
    virtual void step(bool /*loops*/ = false) { } // One frame of the game.
    virtual void stepTo(int /*frame*/) { }
    virtual int frame() const { return 0; }
    virtual int frames() const { return 0; }
    virtual bool isComplete() const { return true; }
    virtual void follow() { } // The fighter has moved.
    virtual void hide() { }

    virtual void onIcons() { } // The icons of his buffs are others now.
    virtual void onAct(const Ref<Fight_Buff>&) { } // A buff acts on him.
};

template <>
Class& classOf<FightFigure>();
