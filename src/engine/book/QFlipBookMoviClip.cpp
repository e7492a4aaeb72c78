#include "engine/book/QFlipBookMoviClip.h"

#include "display/stage.h"
#include "display/tween.h"
#include "engine/base/QHitCheck.h"
#include "engine/base/Util.h"
#include "engine/movie/QMovieClip.h"
#include "shell/Config.h"

REFLECT(QFlipBookMoviClip, QFlipBook, removePaper, getLeftArr, getRightArr, getPages, getCurrPageArr, flushNPPage);

void QFlipBookMoviClip::construct(const Ref<List>& parr, const Ref<List>& areas, const Ref<DisplayObject>& nextButton,
    const Ref<DisplayObject>& previousButton)
{
    nextD = nextButton;
    privD = previousButton;
    constexpr double tremble = 40; // A finger that taps a button moves less.
    if (nextD && privD)
        dragMinNum = tremble * Util::powerScale;
    const auto faceAt = [&](int index) { return parr->at(index).to<Ref<DisplayObject>>(); };
    const Ref<DisplayObject> first = faceAt(0);
    init(first->width() - 1, first->height()); // The pages overlap at the binding.
    for (const Ref<DisplayObject>& button : { nextD, privD })
        if (button)
            button->x(button->x() - w);
    for (int index = 0; areas && index < areas->length(); ++index) {
        const Value& area = areas->at(index);
        hotArea.push_back({ area["x"].number() - w, area["y"].number(), area["w"].number(), area["h"].number() });
    }
    underlay(first);
    paperArr->add(first);
    for (int index = 1; index < parr->length(); index += 2) {
        const auto* clip = dynamic_cast<const QMovieClip*>(first.get());
        const Ref<DisplayObject> back = index + 1 < parr->length() ? faceAt(index + 1)
            : clip ? Ref<DisplayObject>(make<QMovieClip>(clip->libObj, clip->mcName()))
                   : Ref<DisplayObject>(make<Sprite>());
        addPaper(faceAt(index), back);
    }
    addEventListener(EVENT_PAGE_MOVIE_START, bind<&QFlipBookMoviClip::moveHandle>(this));
    for (const char* event : { EVENT_PAGE_MOVIE_END, EVENT_PAGE_ADD, EVENT_PAGE_REMOVE })
        addEventListener(event, bind<&QFlipBookMoviClip::moveEndHandle>(this));
    addEventListener(EVENT_PAGE_CLICK, bind<&QFlipBookMoviClip::clickHandle>(this));
    moveEndHandle();
}

// Faces

Ref<List> QFlipBookMoviClip::list(const std::vector<Ref<Paper>>& sheets)
{
    const Ref<List> all = ::list();
    for (const Ref<Paper>& sheet : sheets)
        all->add(sheet);
    return all;
}

// The face that is seen on the left when so many sheets lie there.
Value QFlipBookMoviClip::leftFace(std::size_t sheets) const
{
    return sheets > 0 ? Value(leftPagesArr[sheets - 1]->getPageB()) : paperArr->at(0);
}

Ref<List> QFlipBookMoviClip::getCurrPageArr(bool isGetAll) const
{
    const std::size_t turned = leftPagesArr.size();
    const Ref<List> faces = ::list();
    if (isGetAll && turned > 0) {
        faces->add(leftFace(turned - 1));
        faces->add(leftPagesArr.back()->getPageA());
    }
    faces->add(leftFace(turned));
    faces->add(rightPagesArr.empty() ? Value(nullptr) : Value(rightPagesArr.front()->getPageA()));
    return faces;
}

void QFlipBookMoviClip::removePaper(const Ref<Paper>& sheet)
{
    if (!pageContent->remove(sheet))
        return;
    if (std::erase(leftPagesArr, sheet) == 0)
        std::erase(rightPagesArr, sheet);
    paperArr->remove(sheet->getPageA());
    paperArr->remove(sheet->getPageB());
    arrange();
    flushNPPage();
}

// Buttons and turns

bool QFlipBookMoviClip::takes(const Point& place) const
{
    return hotArea.empty() || std::ranges::any_of(hotArea, [&](const Rectangle& area) {
        return QHitCheck::checkHitPoint(area.x, area.y, area.width, area.height, place);
    });
}

void QFlipBookMoviClip::clickHandle(const Ref<Event>& event)
{
    const Point place = Point::fromValue(event->data);
    const bool isBack = privD && QHitCheck::checkHitDisplay(privD, place.x, place.y);
    const bool isForth = nextD && QHitCheck::checkHitDisplay(nextD, place.x, place.y);
    if (isBack)
        prev();
    if (isForth)
        next();
}

// The button on the turning side goes; the other one vanishes under the sheet.
void QFlipBookMoviClip::moveHandle(const Ref<Event>& event)
{
    moveStartPage = currPage();
    const bool isLeft = PageCorner::fromValue(event->data).isLeft;
    const Ref<DisplayObject> own = isLeft ? privD : nextD, other = isLeft ? nextD : privD;
    if (own)
        own->removeFromParent();
    if (other && other->parent())
        book->addChildAt(other, book->numChildren() - 2);
}

void QFlipBookMoviClip::moveEndHandle()
{
    flushNPPage(currPage() != moveStartPage);
    for (const Value& face : paperArr->items)
        face.to<Ref<DisplayObject>>()->touchable(false);
    const Ref<List> open = getCurrPageArr();
    for (const Value& face : open->items)
        if (!face.isAbsent())
            face.to<Ref<DisplayObject>>()->touchable(true);
}

void QFlipBookMoviClip::flushNPPage(bool isMove)
{
    if (isMoveing) // They come back when the sheet lies.
        return;
    showButton(nextD, canTurnRight(), isMove);
    showButton(privD, !leftPagesArr.empty(), isMove);
}

void QFlipBookMoviClip::showButton(const Ref<DisplayObject>& button, bool isNeeded, bool isMove)
{
    if (!button)
        return;
    if (!isNeeded)
        return button->removeFromParent();
    const bool isNew = isMove || !button->parent();
    book->addChild(button);
    if (!isNew || !Config::NowGpu)
        return;
    button->alpha(0);
    const Ref<Tween> appearing = make<Tween>(button, 0.3);
    appearing->fadeTo(1);
    Config::NowGpu->clock->add(appearing);
}
