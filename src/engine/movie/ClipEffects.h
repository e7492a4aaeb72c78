// The effects that start on the frames of a clip or a skeleton: clips beside it or in it, which play once, last as long
// as a label, or follow it.

#pragma once

#include "engine/movie/QMovieClip.h"

struct EffectHost {
    Ref<DisplayObject> display; // The display that tells of the effects.
    Value library;
    double timeScale;
    int direction;
    bool isInSkeleton;
    bool setsBlendMode;
    Ref<Container> container; // Holds the effects, in front of `neighbour` or behind it; on top without one.
    Ref<DisplayObject> neighbour;
    Matrix toContainer; // Leads to the container from the display's own coordinates.
    bool isOutside; // True: the effects lie outside, some of them on a floor that somebody else has.
};

class ClipEffects final : public Object {
public:
    // Each has the library (`libName`) and name (`mcName`) of a clip, and parameters: a place (`x`, `y`, `r`, `s` or a
    // matrix), `alpha`, `color`, `blendMode`; `fl` for one that lasts, `reCreateTime` for milliseconds until the next,
    // `cName` for one that is moved while it is there, `isFollow`, `isBack`, `isFloor`. With `px`, `py` or `hit` it is
    // a thing that a listener makes.
    void make(const Value& effects, const EffectHost&);
    void place(const Ref<QMovieClip>& effect, const Value& parameters, const EffectHost&);
    void follow(const DisplayObject&); // Called when the display has moved.
    void endLabel(); // What lasts plays its end, if it has one, and goes.

private:
    void makeOne(const Value& effect, const EffectHost&);
    bool begins(const Value& parameters, const EffectHost&); // False for one that is there, or whose pause lasts.
    void show(const Value& effect, const Value& library, const EffectHost&);
    void playOnce(const Ref<QMovieClip>& effect);
    void end(const Ref<QMovieClip>& effect);

    template <class T>
    using ByParameters = std::vector<std::pair<Value, T>>;
    ByParameters<Ref<QMovieClip>> m_lasting;
    ByParameters<double> m_times; // The times when effects were last made.
    std::map<std::string, Ref<QMovieClip>> m_named;
    std::vector<std::pair<Ref<QMovieClip>, Point>> m_followers;
};

template <>
Class& classOf<ClipEffects>();
