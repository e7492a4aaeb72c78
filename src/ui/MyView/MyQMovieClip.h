// Plays an engine clip like one of an atlas library. A label becomes a clip of its own, whose frames count from 0.
//
//     figure = manager->getMcFromSwf("Role811", "hero");
//     figure->gotoAndStopLable("skill1001");
//     player = make<MyMC>(figure);

#pragma once

#include "assets/atlas/ISwfClip.h"
#include "assets/atlas/SwfSprite.h"
#include "engine/movie/QGameMovieClip.h"

class MyQMovieClip final : public SwfSprite, public ISwfClip {
public:
    void construct(const Ref<QGameMovieClip>& clip);
    void destroyF() { dispose(); }
    void dispose() override;

    // Directions that a figure lacks ("paobu_zuo") are shown by the motion without one ("paobu"), mirrored for the
    // left, and up and down as it was turned before. A motion that it lacks altogether restarts the one that it shows.
    void gotoAndPlayLable(const Text& label);
    void gotoAndStopLable(const Text& label);

    void play(bool = true) override;
    void stop(bool = false) override;
    void gotoAndStop(const Value& frame, bool = false) override;
    void gotoAndPlay(const Value& frameOrLabel, bool = false) override;
    int currentFrame() const override { return qGameMc ? qGameMc->currentFrame() - m_begin : 0; }
    int totalFrames() const override
    {
        return m_total;
    } // A label's count is one less than its frames, so the last one never shows.
    void pauseF() { stop(); }
    void resumeF() { play(); }

    Value get区域() const { return qGameMc ? qGameMc->getCurrArea() : nullptr; }
    void addSkelEventListener(const Function& listener) const;
    void hearEvents(const Value& callback) override;

    Ref<QGameMovieClip> qGameMc;
    Text nowLabel;

private:
    void choose(const Text& label, bool plays);
    void onComplete();

    int m_begin = 0; // The label's first frame in the whole clip.
    int m_total = 0;
};

template <>
Class& classOf<MyQMovieClip>();
