#include "engine/book/QBookMovieClip.h"

#include "engine/book/Excerpt.h"
#include "engine/movie/QImage.h"

REFLECT(QBookMovieClip, QMovieClip, addPaper, next, prev, getCurrPageArr, getPages, readonly(currPage), zfm);

void QBookMovieClip::construct(const Value& library, const Text& mcName, double scale_, bool delayInit, bool isInSkel,
    bool set_blendMode, const Value& set_libScale, const Value& srcLibObj)
{
    QMovieClip::construct(library, mcName, scale_, delayInit, isInSkel, set_blendMode, set_libScale, srcLibObj);
    const std::vector<Ref<DisplayObject>> shown(children().rbegin(), children().rend());
    const Ref<List> pages = list();
    Ref<DisplayObject> prevD, nextD;
    for (const Ref<DisplayObject>& child : shown)
        if (child->name == "上一页" || child->name == "prev") {
            prevD = child;
        } else if (child->name == "下一页" || child->name == "next") {
            nextD = child;
        } else if (const auto* spread = dynamic_cast<const QMovieClip*>(child.get())) {
            for (const char* side : { "left", "right" })
                if (const Ref<DisplayObject> page = spread->getChildByName(side))
                    pages->add(page);
        } else {
            addHalves(child, pages);
        }
    if (pages->length() == 0)
        return;
    for (const Ref<DisplayObject>& button : { prevD, nextD })
        if (button)
            button->touchable(false);
    for (const Ref<DisplayObject>& child : shown) // The clip keeps them, but shows them no more.
        giveAway(*child);
    removeChildren();
    zfm = make<QFlipBookMoviClip>(pages, getCurrArea().as<List>(), nextD, prevD);
    addChild(zfm);
    for (const char* event :
        { QFlipBook::EVENT_PAGE_CLICK, QFlipBook::EVENT_PAGE_MOVIE_END, QFlipBook::EVENT_PAGE_MOVIE_START })
        zfm->addEventListener(event, bind<&QBookMovieClip::tellAgain>(this));
}

void QBookMovieClip::addHalves(const Ref<DisplayObject>& picture, const Ref<List>& pages)
{
    const Rectangle whole = picture->getBounds(picture.get());
    const double half = whole.width / 2;
    if (whole.isEmpty())
        return;
    const auto* image = dynamic_cast<const QImage*>(picture.get());
    for (const bool isRight : { false, true }) {
        const Rectangle part{ whole.x + isRight * half, whole.y, half, whole.height };
        const Ref<DisplayObject> page = image ? Ref<DisplayObject>(make<QImage>(image->texture()->part(part)))
                                              : Ref<DisplayObject>(make<Excerpt>(picture, part));
        page->name = isRight ? "right" : "left";
        page->scaleX(picture->scaleX());
        page->scaleY(picture->scaleY());
        pages->add(page);
    }
}

void QBookMovieClip::tellAgain(const Ref<Event>& event) { dispatchEventWith(event->type, false, event->data); }

Ref<Paper> QBookMovieClip::addPaper(const Ref<DisplayObject>& pageA, const Ref<DisplayObject>& pageB)
{
    return zfm ? zfm->addPaper(pageA, pageB) : nullptr;
}

void QBookMovieClip::next()
{
    if (zfm)
        zfm->next();
}

void QBookMovieClip::prev()
{
    if (zfm)
        zfm->prev();
}
