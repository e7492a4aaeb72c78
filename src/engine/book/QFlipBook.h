// An open book whose sheets turn: by a finger that pulls a corner, or by next() and prev().
//
//     book = make<QFlipBook>();
//     book->init(300, 420);
//     book->addPaper(front, back);
//
// The binding is x = 0, and the book's place is the upper left corner of the left page.

#pragma once

#include "display/animation_clock.h"
#include "display/touch_event.h"
#include "engine/book/FoldShadows.h"
#include "engine/book/Paper.h"
#include "engine/movie/QMovieClip.h"

class QFlipBook : public Sprite, public Animated {
public:
    static constexpr const char* EVENT_PAGE_MOVIE_START = "EVENT_PAGE_MOVIE_START"; // With the corner's name.
    static constexpr const char* EVENT_PAGE_MOVIE_END = "EVENT_PAGE_MOVIE_END"; // With the page number.
    static constexpr const char* EVENT_PAGE_CLICK = "EVENT_PAGE_CLICK"; // A tap, with its place on the stage.
    static constexpr const char* EVENT_PAGE_ADD = "EVENT_PAGE_ADD"; // With the new sheet.
    static constexpr const char* EVENT_PAGE_REMOVE = "EVENT_PAGE_REMOVE";

    // The clips give the size of a page. The left one lies under all sheets, the right one is the first sheet's front.
    void construct(const Ref<QMovieClip>& lpaper = nullptr, const Ref<QMovieClip>& rpaper = nullptr);
    void init(double w, double h); // Makes it an empty book. Called once, unless clips have given the size.
    Ref<Paper> addPaper(const Ref<DisplayObject>& pageA, const Ref<DisplayObject>& pageB); // Front and back.
    void setPageNum(int num); // Above 2, a book that was made of two clips gets one more sheet of them.
    void dispose() override;

    // During a turn they are remembered; one takes back the other.
    void next() { turn(1); }
    void prev() { turn(-1); }
    int currPage() const { return _currPage; } // The number of sheets that were turned, and 1.
    Ref<List> getPageContent() const { return pageContent; } // All sheets, in the order in which they came.

    void advanceTime(double seconds) override;
    DisplayObject* hitTest(const Point& local) override;

    double speed = 0.5; // A turn's seconds, when nobody pulls.
    bool isEndPage = false; // True: the last sheet can be turned, too.
    double w = 0; // A page's size.
    double h = 0;
    Ref<Sprite> book; // Holds the two upper sheets of each side.

protected:
    void underlay(const Ref<DisplayObject>& page); // Lies on the left when all sheets lie on the right.
    void arrange(); // Shows the sheets that can be seen.
    bool canTurnRight() const { return rightPagesArr.size() > (isEndPage ? 0u : 1u); }
    virtual bool takes(const Point&) const { return true; } // Whether a touch may begin there.

    std::vector<Ref<Paper>> leftPagesArr; // The last one lies on top.
    std::vector<Ref<Paper>> rightPagesArr; // The first one lies on top.
    Ref<List> pageContent = list();
    Ref<List> paperArr = list(); // All faces: front, back, front, ...
    Ref<Paper> currentPaper; // The one that turns, or was turned last.
    bool isMoveing = false; // True: a sheet is in the air.
    double dragMinNum = 0; // How far a finger moves before it pulls the sheet. Less is a tap.

private:
    void touchFun(const Ref<TouchEvent>&);
    void press(const TouchPoint&);
    void pull(const TouchPoint&);
    void letGo(const TouchPoint&);

    void turn(int direction);
    void lift(const Ref<Paper>&);
    void update();
    void fall();
    void lay(const PageCorner&);
    Point corner() const { return Point::fromValue(fp); }

    Ref<QMovieClip> lpaper;
    Ref<QMovieClip> rpaper;
    Ref<Sprite> m_underlay = make<Sprite>();
    Ref<FoldShadows> m_shadows;
    int _currPage = 1;
    int m_waiting = 0; // The number of turns that were asked for meanwhile; negative: back.

    Ref<Paper> cp; // The sheet under the finger.
    int m_finger = 0;
    bool isDragStart = false;
    Point downPoint;
    Point tP; // The finger's place.
    PageCorner dir; // The corner that is pulled.
    Ref<Map> fp = record(); // The corner's place. It follows the finger, or is moved by tweens.
};

template <>
Class& classOf<QFlipBook>();
