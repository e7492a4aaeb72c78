// The part of QHitCheck that holds many boxes, in a tree of four times four leaves.

#include "display/quad.h"
#include "engine/base/QHitCheck.h"

static constexpr int levels = 2;

void QHitCheck::construct(double x, double y, double w, double h, const Ref<Container>& debugSp)
{
    this->debugSp = debugSp;
    resize(x, y, w, h);
}

QHitCheck::~QHitCheck()
{
    if (rootTN)
        rootTN->leave();
}

void QHitCheck::resize(double x, double y, double w, double h)
{
    if (rootTN)
        rootTN->leave();
    rootTN = make<TreeNode>(x, y, w, h, levels, 0, this);
}

Ref<QHitNode> QHitCheck::addCheck(
    double x, double y, double w, double h, const Value& o, const Text& group, bool isClearOnly)
{
    if (w == 0 || h == 0)
        return nullptr;
    if (debugSp) {
        const Ref<Quad> box = make<Quad>(w, h, 0xFF0000);
        box->alpha(0.3);
        box->x(x);
        box->y(y);
        debugSp->addChild(box);
    }
    Ref<QHitNode>& node = m_nodes[o.object()];
    if (!node)
        node = make<QHitNode>(o);
    node->x = x;
    node->y = y;
    node->x2 = x + w;
    node->y2 = y + h;
    node->group = group;
    node->clear(isClearOnly);
    rootTN->check(x, y, node->x2, node->y2, node);
    return node;
}

void QHitCheck::removeCheck(const Value& o)
{
    const auto node = m_nodes.find(o.object());
    if (node == m_nodes.end())
        return;
    node->second->clear();
    m_nodes.erase(node);
}

void QHitCheck::clear()
{
    if (debugSp)
        debugSp->removeChildren(0, -1, true);
    rootTN->clear();
}

void QHitCheck::begin()
{
    hitV->items.clear();
    ++m_query;
}

Ref<List> QHitCheck::checkHit(double x, double y, double w, double h, const Text& passGroup, int checkType)
{
    begin();
    rootTN->check(x, y, x + w, y + h, nullptr, passGroup, checkType);
    return hitV;
}

Ref<List> QHitCheck::checkAllkHit()
{
    begin();
    rootTN->checkAllkHit();
    return hitV;
}

void QHitCheck::addHitNode(const Ref<QHitNode>& node)
{
    if (std::exchange(node->m_lastQuery, m_query) != m_query)
        hitV->add(node);
}

void QHitCheck::addHit(const Ref<QHitNode>& one, const Ref<QHitNode>& two)
{
    addHitNode(one);
    addHitNode(two);
}
