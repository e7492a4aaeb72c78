// The clip of a hero or monster. Where its library has a skeleton of that name, it hosts that one and plays it.

#pragma once

#include "engine/movie/QMovieClip.h"
#include "engine/movie/QMovieClipSkel.h"

class QGameMovieClip : public QMovieClip {
public:
    // Takes what a clip of frames takes. Without a name it is the clip "root", or else the library's first skeleton.
    void construct(const Value& libObj = nullptr, const Text& mcName = nullptr, double scale_ = 1,
        bool delayInit = false, bool isInSkel = false, bool set_blendMode = true, const Value& set_libScale = 1,
        const Value& srcLibObj = nullptr);

    void play() override;
    void stop() override;
    bool isPlay() const override { return qcs ? qcs->isPlay() : QMovieClip::isPlay(); }
    void gotoAndPlay(int frame) override;
    void gotoAndStop(int frame) override;
    void nextFrame() override;
    void prevFrame() override;
    int currentFrame() const override { return qcs ? qcs->currentFrame() : QMovieClip::currentFrame(); }
    int totalFrame() const override { return qcs ? qcs->totalFrame() : QMovieClip::totalFrame(); }
    double timeScale() const override { return qcs ? qcs->timeScale() : QMovieClip::timeScale(); }
    void timeScale(double) override;

    Value gotoAndStopLabel(const Text& label) override;
    Value gotoAndPlayLabel(
        const Text& label, bool isPlayToEnd = false, bool reverse = false) override; // Skeletons loop.
    Value getLabelObj(const Text& label) override;
    Value getLabels() override { return qcs ? qcs->getLabels() : QMovieClip::getLabels(); }
    Text getCurrLabel() const override { return qcs ? qcs->getCurrLabel() : QMovieClip::getCurrLabel(); }
    Value getCurrLabelObj() const override { return qcs ? qcs->getCurrLabelObj() : QMovieClip::getCurrLabelObj(); }
    Value getCurrArea(bool isDG = false) const override;
    using QMovieClip::isInEffectMC;
    void isInEffectMC(bool isInside) override;

    using DisplayObject::height;
    using DisplayObject::width;
    double width() const override;
    double height() const override;

    // What the skeleton tells is heard here.
    void addEventListener(const Text& type, const Function& listener) override;
    void removeEventListener(const Text& type, const Function& listener) override;
    void dispatchEvent(const Ref<Event>&) override;

    Ref<QMovieClipSkel> qcs; // Null for a clip of frames.

protected:
    Text daiji = "待机"; // What figures do when they do nothing.

private:
    void onFrame();
};

template <>
Class& classOf<QGameMovieClip>();
