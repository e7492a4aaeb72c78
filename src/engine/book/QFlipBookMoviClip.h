// A book made of faces in reading order, with buttons that turn it. The first face lies on the left and never turns;
// each sheet has the next two.

#pragma once

#include "engine/book/QFlipBook.h"

class QFlipBookMoviClip final : public QFlipBook {
public:
    // Touches begin only in the areas { x, y, w, h }, if there are any. These and the buttons lie where the book's
    // parent has them. Tapped buttons turn pages; they must not take touches themselves.
    void construct(const Ref<List>& parr, const Ref<List>& hotArea = nullptr, const Ref<DisplayObject>& nextD = nullptr,
        const Ref<DisplayObject>& privD = nullptr);

    void removePaper(const Ref<Paper>&);
    Ref<List> getLeftArr() const { return list(leftPagesArr); }
    Ref<List> getRightArr() const { return list(rightPagesArr); }
    Ref<List> getPages() const { return paperArr; } // All faces.
    // The two open faces; null for one that is missing. `isGetAll`: the two of the spread before come first.
    Ref<List> getCurrPageArr(bool isGetAll = false) const;
    void flushNPPage(bool isMove = false); // Shows each button that has something to turn. `isMove`: they appear anew.

protected:
    bool takes(const Point& place) const override;

private:
    static Ref<List> list(const std::vector<Ref<Paper>>&);
    Value leftFace(std::size_t sheets) const;
    void showButton(const Ref<DisplayObject>&, bool isNeeded, bool isMove);
    void moveHandle(const Ref<Event>&);
    void moveEndHandle();
    void clickHandle(const Ref<Event>&);

    std::vector<Rectangle> hotArea;
    Ref<DisplayObject> nextD;
    Ref<DisplayObject> privD;
    int moveStartPage = 0; // The page number before the last turn.
};

template <>
Class& classOf<QFlipBookMoviClip>();
