#include "engine/base/QHitNode.h"

#include "engine/base/TreeNode.h"
#include "object/statics.h"

REFLECT(QHitNode, Object, clear, x, y, x2, y2, group, o, key);

static int nodes = 0;
static const Statics statics(Lifetime::Run, nodes);

QHitNode::QHitNode() = default;
QHitNode::~QHitNode() = default;

void QHitNode::construct(const Value& object)
{
    o = object;
    key = nodes++;
}

void QHitNode::clear(bool isClearOnly)
{
    const std::vector<Ref<TreeNode>> leaves = std::exchange(m_leaves, {});
    if (!isClearOnly)
        for (const Ref<TreeNode>& leaf : leaves)
            leaf->remove(this);
}
