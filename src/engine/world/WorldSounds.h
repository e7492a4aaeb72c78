// The part of a world that is heard: sounds that come from places, and steps on the ground.

#pragma once

#include "object/function.h"
#include "object/list.h"

class AroundSoundPlayLogic;
class QMovieClip;
class QWorld;

class WorldSounds {
public:
    bool modifyAroundSoundObj(const Value& source, double = 1) const; // False: the world does not play it any more.

    // Ranges of the ground: { x, w, d: the clip in which they lie, id: the sound, line: 0 or absent for both }.
    void addFloorSoundArea(const Value& range);
    void playFloorSound(const Value& actionType, const Ref<QMovieClip>& clip); // The clip steps on the ground.

protected:
    explicit WorldSounds(QWorld&);
    ~WorldSounds();
    void beginSounds(); // The engine's clips tell this world from now on.
    void flushSounds(); // Once a frame.
    void silence(); // Until the next frame that it is on the display.
    void clearSounds();
    void disposeSounds();

private:
    void addAroundSound(const Value& sources, const Ref<QMovieClip>& clip);
    void playFloorSoundFun(const Text& sound, const Value& actionType, const Ref<QMovieClip>& clip);

    QWorld& m_world;
    Function m_onClip; // Hears what a clip tells of its frame.
    Ref<AroundSoundPlayLogic> m_around;
    std::vector<Value> m_ground;
};
