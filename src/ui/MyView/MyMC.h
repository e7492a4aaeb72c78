// Plays a clip by the frames of the game instead of its own: it stands still while the game does, and a fight can step
// it frame by frame.
//
//     m_movie = make<MyMC>(manager->getMcFromSwf("SWF_TownFirstAni", "mc_开场"));
//     m_movie->compFun = bind<&Town_CityView::onStartAniEnd>(this);
//     m_movie->play();

#pragma once

#include "assets/atlas/ISwfClip.h"
#include "assets/atlas/SwfSprite.h"
#include "shell/MainManagerOne.h"

class MyMC final : public Sprite {
public:
    static Ref<MyMC> onNewByMc(const Ref<SwfSprite>& clip); // Null for null.
    // All players are in a list, as are the adapters of engine clips, and can be halted together.
    static void addF(const Ref<Object>& member);
    static void removeF(const Ref<Object>& member);
    static void pauseAllF();
    static void resumeAllF(); // Starts them all, also those that stood still before.

    void construct(const Ref<SwfSprite>& clip);
    void destroyF() { dispose(); }
    void dispose() override;

    void play(); // Steps by itself from now on, until its end unless it loops.
    void stop();
    void gotoAndPlay(int frame);
    void gotoAndStop(int frame);
    void pauseF() { stop(); }
    void resumeF() { play(); }

    // A frame of the game. With a time, in milliseconds, that much has gone by since the clip's last frame.
    void enterPlayF(double time = 0);
    void enterPrePlayF(double time = 0); // Steps backwards.
    void gotoF(int frame);
    void nextFrame();
    void preFrame();

    bool isComplete() const { return currentFrame() >= totalFrames() - 1; } // True without a clip, too.
    int currentFrame() const { return m_clip ? m_clip->currentFrame() : 999999; }
    int totalFrames() const { return m_clip ? m_clip->totalFrames() : 0; }
    int fps() const { return m_fps; }
    void fps(int fps) { m_fps = fps; }
    bool loop() const { return m_loops; }
    void loop(bool);
    void addEvent(const Value& callback) const; // Hears what the clip's frames or its skeleton tell.

    Ref<SwfSprite> MC; // Null once it has ended.
    bool autoStopChild = false; // The clips inside stand still, too.
    Function frameFunction; // Called after each change of the frame.
    Function compFun; // Called after a change to the last frame.

private:
    void step(double time, void (MyMC::*turn)());
    void onFrame();

    ISwfClip* m_clip = nullptr; // The same as MC.
    Ref<MainManagerOne> m_frames; // Set while it steps itself.
    int m_fps = 30;
    int m_frameTime = 0; // The length of the game's frames, in whole milliseconds.
    double m_time = 0; // The time gathered for the next frame.
    bool m_loops = false;
};

template <>
Class& classOf<MyMC>();
