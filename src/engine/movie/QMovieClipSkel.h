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
    // Of a library or its name. Without a name it is the library's first skeleton.
    void construct(const Value& library, const Text& name = nullptr);
    void dispose() override;

    void play() override; // Without a label it goes through all of them, over and over.
    void stop() override;
    bool isPlay() const override { return m_isPlaying; }
    // These work only where the library lists labels. What a label's `timeScale` was does not move its frames.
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
    int labelFrameI = 0; // Within the label, when a frame was last told.
    Value currArea;
    bool isSkipFrame = true; // It moves smoothly, and not only from frame to frame.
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
    Ref<Map> m_labels; // By name.
    int m_begin = 0; // Frames of the label.
    int m_end = 0;
    int m_labelIndex = 0;
    int m_frame = 0;
    int m_requests = 0; // Of labels, so that whoever tells something sees that a listener went elsewhere.
    double m_time = 0; // Since the last frame.
    bool m_isPlaying = false;
    bool m_isStopped = true; // A pass that ends goes on to nothing.
    bool m_playsThrough = false;
    bool m_isSeeking = false; // Frames are told only at its end.
    bool m_isPassed = false; // This advance ended a pass.
    int m_direction = 1;
    Ref<ClipEffects> m_effects;
};

template <>
Class& classOf<QMovieClipSkel>();
