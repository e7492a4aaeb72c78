// The clip of a hero or monster. Where its library has a skeleton of that name, it hosts that one and plays it.

#pragma once

#include "engine/movie/QMovieClip.h"
#include "engine/movie/QMovieClipSkel.h"

class QGameMovieClip : public QMovieClip, public IMovieDisplay {
public:
    // Of a library or its name. Without a name it is the clip "root", or else the library's first skeleton.
    void construct(const Value& library, const Text& name = nullptr);

    void play() override;
    void stop() override;
    bool isPlay() const override { return qcs && qcs->isPlay(); }
    void gotoAndPlay(int frame) override;
    void gotoAndStop(int frame) override;
    void nextFrame() override;
    void prevFrame() override;
    int currentFrame() const override { return qcs ? qcs->currentFrame() : 0; }
    int totalFrame() const override { return qcs ? qcs->totalFrame() : 0; }
    Value gotoAndStopLabel(const Text& label) override;
    Value gotoAndPlayLabel(
        const Text& label, bool isPlayToEnd = false, bool reverse = false) override; // Skeletons loop.
    Value getLabelObj(const Text& label) override { return qcs ? qcs->getLabelObj(label) : Value(); }
    Value getLabels() override { return qcs ? qcs->getLabels() : Value(); }
    bool getIsExistLabel(const Text& label) { return !getLabelObj(label).isAbsent(); }
    Text getCurrLabel() const override { return qcs ? qcs->getCurrLabel() : Text(); }
    Value getCurrLabelObj() const override { return qcs ? qcs->getCurrLabelObj() : Value(); }
    Value getCurrArea(bool isDG = false) const { return qcs ? qcs->getCurrArea(isDG) : Value(); }
    void turnDirection() override;
    Text mcName() const override { return qcs ? qcs->mcName() : Text(); }

    using DisplayObject::height;
    using DisplayObject::width;
    double width() const override;
    double height() const override;

    // What the skeleton tells is heard here.
    void addEventListener(const Text& type, const Function& listener) override;
    void removeEventListener(const Text& type, const Function& listener) override;
    void dispatchEvent(const Ref<Event>&) override;

    Value mcObj; // Its entry in the library; absent if there is none.
    Ref<QMovieClipSkel> qcs; // Null for a clip of frames.
};

template <>
Class& classOf<QGameMovieClip>();
