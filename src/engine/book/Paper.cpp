#include "engine/book/Paper.h"

REFLECT(Paper, Sprite, setCor, Update, close, start, show, hide, readonly(mask_x), readonly(mask_y),
    readonly(mask_rotation), readonly(page), getPageA, getPageB, flushPageA, flushPageB, changedPageNum,
    readonly(currentDir), readonly(targetPage), currentCor, MemoryDir, lp);

void Paper::construct(const Ref<DisplayObject>& pageA, const Ref<DisplayObject>& pageB, double w, double h)
{
    m_width = w;
    const double diagonal = std::hypot(w, h);
    img = make<Quad>(diagonal, 2 * diagonal);
    img->pivotX(diagonal);
    img->pivotY(diagonal);
    lp = make<LimitPoint>();
    lp->setSize(w, h);
    pageMC = make<Page>(pageA, pageB, w, h);
    addChild(pageMC);
    m_edges->detail = 2;
    setCor({});
}

void Paper::setCor(const PageCorner& corner)
{
    currentCor = corner;
    lp->changeTo(corner.isTop ? "top" : "bottom");
    pageMC->setCor(corner);
    pageMC->mask(nullptr);
    pageMC->filter(nullptr);
    pageMC->shows(m_isSeen, false);
}

void Paper::isSeen(bool isSeen)
{
    m_isSeen = isSeen;
    pageMC->shows(isSeen, isSeen && pageMC->mask());
}

void Paper::Update(const Point& point)
{
    lp->update(point.x, point.y);
    fold();
}

void Paper::close()
{
    lp->close();
    fold();
}

void Paper::start()
{
    close();
    show();
}

// The fold is the line of all points that are as far from the corner as from its place at rest.
void Paper::fold()
{
    const Point corner = lp->point(), rest = currentCor.place(m_width, lp->height);
    const double way = (rest - corner).length();
    const bool isFolded = pageMC->updateRotation(corner.x, corner.y);
    img->x(isFolded ? rest.x - way * way / (2 * (rest.x - corner.x)) : rest.x);
    img->y(rest.y);
    img->rotation(pageMC->angle);
    pageMC->mask(img);
    pageMC->filter(m_edges);
    pageMC->shows(m_isSeen, m_isSeen);
}

int Paper::changedPageNum()
{
    constexpr double near = 3;
    const double x = lp->point().x;
    const char* const edge = std::abs(x + m_width) < near ? "left" : std::abs(x - m_width) < near ? "right" : nullptr;
    if (!edge || std::exchange(MemoryDir, edge) == edge)
        return 0;
    return MemoryDir == "left" ? 1 : -1;
}
