// A clip whose name begins with "qbook". It turns what it shows into a book.
//
// Each of its clips is an open spread with a page "left" and one "right", the topmost first; a picture is a spread that
// is cut in two. Children named "prev" and "next" are buttons, and the clip's areas are where touches may begin.

#pragma once

#include "engine/book/QFlipBookMoviClip.h"
#include "engine/movie/QMovieClip.h"

class QBookMovieClip final : public QMovieClip {
public:
    // Takes what any clip takes.
    void construct(const Value& libObj = nullptr, const Text& mcName = nullptr, double scale_ = 1,
        bool delayInit = false, bool isInSkel = false, bool set_blendMode = true, const Value& set_libScale = 1,
        const Value& srcLibObj = nullptr);

    // Without pages it stays a clip like others, and these do nothing.
    Ref<Paper> addPaper(const Ref<DisplayObject>& pageA, const Ref<DisplayObject>& pageB);
    void next();
    void prev();
    Ref<List> getCurrPageArr(bool isGetAll = false) const { return zfm ? zfm->getCurrPageArr(isGetAll) : nullptr; }
    Ref<List> getPages() const { return zfm ? zfm->getPages() : nullptr; }
    int currPage() const { return zfm ? zfm->currPage() : 0; }

    Ref<QFlipBookMoviClip> zfm; // The book. It sends what it tells from this clip, too.

private:
    static void addHalves(const Ref<DisplayObject>& picture, const Ref<List>& pages);
    void tellAgain(const Ref<Event>&);
};

template <>
Class& classOf<QBookMovieClip>();
