// A sheet of a book that turns. It lies flat on the right, with its front up, or on the left, or it is folded: a corner
// is pulled across, and the part beyond the fold lies turned over on the rest.

#pragma once

#include "display/filter.h"
#include "display/quad.h"
#include "engine/book/LimitPoint.h"
#include "engine/book/Page.h"

class Paper final : public Sprite {
public:
    void construct(const Ref<DisplayObject>& pageA, const Ref<DisplayObject>& pageB, double w, double h);

    void setCor(const PageCorner&); // Lies flat on the corner's side.
    void Update(const Point&); // Pulls that corner there, as far as a sheet allows.
    void close(); // Pulls it back to the right edge.
    void start(); // As close(), and shows the sheet.
    void show() { visible(true); }
    void hide() { visible(false); }
    void isSeen(bool); // False: others cover it. Nothing of it is drawn then, and nothing moves.

    // The fold crosses the edge that is pulled here, at this angle.
    double mask_x() const { return img->x(); }
    double mask_y() const { return img->y(); }
    double mask_rotation() const { return img->rotation(); }

    Ref<DisplayObject> page() const { return currentCor.isLeft ? getPageA() : getPageB(); } // The face that turns.
    Ref<DisplayObject> getPageA() const { return pageMC->pa; }
    Ref<DisplayObject> getPageB() const { return pageMC->pb; }
    void flushPageA() { pageMC->flush_pa(); } // Takes a face back that somebody else has shown.
    void flushPageB() { pageMC->flush_pb(); }
    int changedPageNum(); // 1 when the corner has come to the left edge since it was asked last, -1 to the right one.

    Text currentDir() const { return currentCor.isLeft ? "left" : "right"; }
    Ref<Sprite> targetPage() const { return pageMC->_target(); }
    PageCorner currentCor;
    Text MemoryDir = "right"; // The edge where the corner was last.
    Ref<LimitPoint> lp;

private:
    void fold();

    Ref<Quad> img; // All of the sheet that lies on this side of the fold.
    Ref<Page> pageMC;
    Ref<Filter> m_edges = make<FilterChain>(); // Smooths them while they lie aslant.
    double m_width = 0;
    bool m_isSeen = true;
};

template <>
Class& classOf<Paper>();
