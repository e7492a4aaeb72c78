#include "engine/base/TreeNode.h"

#include "engine/base/QHitCheck.h"
#include "object/statics.h"

REFLECT(TreeNode, Object, check, checkAllkHit, remove, clear, q1, q2, q3, q4, deep, depth, _x, _y, _w, _h, check1x,
    check1y, key);

static int treeNodes = 0;
static const Statics statics(Lifetime::Run, treeNodes);

void TreeNode::construct(double x, double y, double w, double h, int deep, int depth, QHitCheck* owner)
{
    _x = x;
    _y = y;
    _w = w;
    _h = h;
    this->deep = deep;
    this->depth = depth;
    key = treeNodes++;
    m_owner = owner;
    if (deep <= 0)
        return;
    const int halfWidth = toInt32(w) >> 1, halfHeight = toInt32(h) >> 1;
    check1x = x + halfWidth;
    check1y = y + halfHeight;
    const auto quarter = [&](double left, double top) {
        return make<TreeNode>(left, top, halfWidth, halfHeight, deep - 1, depth + 1, owner);
    };
    q1 = quarter(check1x, y);
    q2 = quarter(check1x, check1y);
    q3 = quarter(x, check1y);
    q4 = quarter(x, y);
}

void TreeNode::check(
    double x, double y, double x2, double y2, const Ref<QHitNode>& node, const Text& group, int checkType)
{
    if (deep <= 0) {
        if (!node)
            return find(x, y, x2, y2, group, checkType);
        m_data.push_back(node);
        node->m_leaves.push_back(this);
        return;
    }
    const auto pass = [&](const Ref<TreeNode>& quarter) { quarter->check(x, y, x2, y2, node, group, checkType); };
    const bool isLow = y > check1y, isHigh = !isLow && y2 <= check1y;
    if (x > check1x) {
        if (!isLow)
            pass(q1);
        if (!isHigh)
            pass(q2);
    } else if (x2 <= check1x) {
        if (!isHigh)
            pass(q3);
        if (!isLow)
            pass(q4);
    } else {
        pass(q1);
        pass(q4);
        if (isHigh)
            return;
        pass(q2);
        pass(q3);
    }
}

void TreeNode::find(double x, double y, double x2, double y2, const Text& group, int checkType) const
{
    for (auto node = m_data.rbegin(); node != m_data.rend(); ++node) {
        const QHitNode& found = **node;
        if ((!group || (found.group == group) == (checkType != 0)) && m_owner
            && QHitCheck::checkIsHit(found.x, found.y, found.x2, found.y2, x, y, x2, y2))
            m_owner->addHitNode(*node);
    }
}

void TreeNode::checkAllkHit()
{
    for (const Ref<TreeNode>& quarter : { q1, q2, q3, q4 })
        if (quarter)
            quarter->checkAllkHit();
    for (std::size_t index = m_data.size(); index-- > 0;)
        for (std::size_t other = index; other-- > 0;) {
            const Ref<QHitNode>&one = m_data[index], &two = m_data[other];
            if (one != two && m_owner
                && QHitCheck::checkIsHit(one->x, one->y, one->x2, one->y2, two->x, two->y, two->x2, two->y2))
                m_owner->addHit(one, two);
        }
}

void TreeNode::remove(const Ref<QHitNode>& node) { std::erase(m_data, node); }

void TreeNode::clear()
{
    m_data.clear();
    for (const Ref<TreeNode>& quarter : { q1, q2, q3, q4 })
        if (quarter)
            quarter->clear();
}

void TreeNode::leave()
{
    clear();
    m_owner = nullptr;
    for (const Ref<TreeNode>& quarter : { q1, q2, q3, q4 })
        if (quarter)
            quarter->leave();
}
