// A clip of an atlas library: its frames place ready-made children anew.

#pragma once

#include "assets/atlas/ISwfClip.h"
#include "assets/atlas/SwfSprite.h"
#include "assets/atlas/SwfUpdateManager.h"

class Swf;

class SwfMovieClip : public SwfSprite, public ISwfAnimation, public ISwfClip {
public:
    static inline int FPS_default = 60; // New clips' frame rate. It also measures how long one may play off the stage.
    static inline double TimeFrame = 0; // Milliseconds that a step adds; when not positive, 1000 / FPS_default.
    static inline int CacheNumBegin = 9999999; // Instances of a child that are made in advance.

    // `pools`: symbol to list of instances; without them each frame makes its children anew.
    void construct(
        const Value& frames, const Value& labels, const Value& pools, const Ref<Swf>& owner, const Value& frameEvents);
    void dispose() override;

    // A frame is a number from 0 or a label. A label that there is not changes nothing.
    void play(bool rePlayChildMovie = true) override;
    void stop(bool stopChild = false) override;
    void gotoAndStop(const Value& frame, bool stopChild = false) override;
    void gotoAndPlay(const Value& frame, bool rePlayChildMovie = false) override;
    int currentFrame() const override { return _currentFrame; }
    void currentFrame(int frame); // Shows the frame, and goes on as before.
    int startFrame() const { return _startFrame; }
    void startFrame(int frame) { _startFrame = std::clamp(frame, 0, std::max(_endFrame, 0)); }
    int endFrame() const { return _endFrame; }
    void endFrame(int frame) { _endFrame = std::max(std::min(frame, totalFrames() - 1), _startFrame); }
    int totalFrames() const override { return _frames ? _frames->length() : 0; }
    void hearEvents(const Value& callback) override { eventFunction = callback.function(); }
    bool isPlay() const { return _isPlay; }
    Text currentLabel() const { return _currentLabel; }
    Ref<List> labels();
    bool hasLabel(const Text& label) const { return !getLabelData(label).isAbsent(); }
    Value getLabelData(const Text& label) const; // [label, first, last], or null.
    int fps() const { return _fps; }
    void fps(int fps);
    bool autoUpdate() const { return _autoUpdate; } // Playing registers the clip with its library.
    void autoUpdate(bool);
    unsigned color() const override { return _color; }
    void color(unsigned) override; // Tints every instance, whether a frame shows it or not.

    void update() override;

    void removeChildFromAllFrame(const Text& linkOrName); // Takes effect from the next frame shown on.
    void removeChildF(const Value& childOrName, bool dispose = true);
    // The frames place `now` from here on. It takes over scale and alpha, so that it may hold the former one.
    void replaceInstance(const Ref<DisplayObject>& former, const Ref<DisplayObject>& now);
    Ref<DisplayObject> getChildByName_onFrame(const Text& name, int frame) const;
    void on缓存重复帧(const Value& repeated); // Frames that repeat the one before them lose their data.

    // Others may replace the instances in the lists; the next frame shown places what it then finds.
    Value _displayObjects;
    Function frameFunction; // Called whenever a frame number is set.
    Function eventFunction; // Called with a frame's event when that frame is shown.

private:
    struct Frame;
    struct Frames; // What the clips of a symbol share.

    const Frame* frameAt(int number) const;
    void show(const Frame*);
    Ref<DisplayObject> childFor(const struct Placement&, DisplayObject* former);
    void goTo(const Value& frame);
    void next();
    void end();
    void complete();
    template <class Action>
    void forNested(const Action&);

    Ref<List> _frames;
    Value _labels;
    Ref<List> _labelStrings;
    Value _frameEvents;
    Ref<Swf> _ownerSwf; // None once the clip is disposed of.
    std::shared_ptr<Frames> m_frames;
    std::vector<Ref<DisplayObject>> m_shown;
    std::vector<Ref<DisplayObject>> m_next; // The list is kept for its memory.
    int _startFrame = 0;
    int _endFrame = 0;
    int _currentFrame = 0;
    Text _currentLabel;
    bool _isPlay = false;
    bool _autoUpdate = true;
    int numMC = 0; // Pools of nested clips.
    int countNoStage = 0;
    std::vector<Text> removedName;
    std::vector<Ref<DisplayObject>> dicRemoved;
    int _fps = 60;
    double NeedTime = 0;
    double pastTime = 0;
};

template <>
Class& classOf<SwfMovieClip>();
