// A skeleton of an engine library, played like a clip of frames: each label is a motion, and a frame a fixed time of
// it.

#pragma once

#include "engine/movie/IMovieDisplay.h"
#include "engine/movie/QSkeletonAnimation.h"

class ClipEffects;
class ExecQScript;
class QMovieClip;
struct EffectHost;

class QMovieClipSkel final : public QSkeletonAnimation, public IMovieDisplay {
public:
    QMovieClipSkel();
    ~QMovieClipSkel() override;
    // `library` may also be its name. Without `name` it is the library's first skeleton.
    void construct(const Value& library, const Text& name = nullptr);
    void dispose() override;

    void play() override; // Plays all labels over and over when none is chosen.
    void stop() override;
    bool isPlay() const override { return m_isPlaying; }
    // Frames can be chosen only where the library has labels. What a label's `timeScale` was does not move its frames.
    void gotoAndPlay(int frame) override;
    void gotoAndStop(int frame) override;
    void nextFrame() override;
    void prevFrame() override;
    int currentFrame() const override { return m_frame; }
    int totalFrame() const override { return mcObj["totalFrame"].integer(); }

    // Throws an Error for a label that is none of its motions.
    Value gotoAndStopLabel(const Text& label) override;
    Value gotoAndPlayLabel(const Text& label, bool loop = true, bool reverse = false) override;
    Value getLabelObj(const Text& label) override;
    Value getLabels() override;
    Text getCurrLabel() const override { return currLabel; }
    Value getCurrLabelObj() const override { return currLabelObj; }
    Value getCurrArea(bool = false) const { return currArea; }

    void turnDirection() override { direction(-m_direction); }
    int direction() const { return m_direction; } // 1 or -1. The sign of the horizontal scale follows it.
    void direction(int);
    using DisplayObject::scaleX;
    void scaleX(double) override;

    void formatProperty(const Ref<QMovieClip>& effect, const Value& parameters); // Places an effect.

    Text mcName() const override { return m_name; }
    void advanceTime(double seconds) override;

    Value libObj;
    Value mcObj; // The skeleton's entry.
    Text currLabel;
    Value currLabelObj;
    int labelFrameI = 0; // The frame within the label that was last told.
    Value currArea;
    bool isSkipFrame = true; // True: it moves smoothly, and not only from frame to frame.
    bool isInEffectMC = false; // Its effects go into its parent.
    bool isNoShowEffect = false;
    Function frameFunction;
    Value missionObj;
    Ref<ExecQScript> ecq; // Runs its script; null without one.
    Value obj;

protected:
    void onAnimationComplete() override;

private:
    bool choose(const Text& label);
    void seek(int frame, bool plays);
    void tellFrame();
    void makeEffects(const Value& effects);
    EffectHost effectHost();
    double frameTime() const { return mcObj["fps"].number(); }

    Text m_name;
    Ref<Map> m_labels; // The labels by name.
    int m_begin = 0; // The first frame of the label.
    int m_end = 0; // The first frame behind the label.
    int m_labelIndex = 0;
    int m_frame = 0;
    int m_requests = 0; // The number of requests for labels: it shows whether a listener went elsewhere.
    double m_time = 0; // The time since the last frame.
    bool m_isPlaying = false;
    bool m_isStopped = true; // A pass that ends goes on to nothing.
    bool m_playsThrough = false;
    bool m_isSeeking = false; // True: frames are told only when the seek has ended.
    bool m_isPassed = false; // True: the present advance ended a pass.
    int m_direction = 1;
    Ref<ClipEffects> m_effects;
};

template <>
Class& classOf<QMovieClipSkel>();
