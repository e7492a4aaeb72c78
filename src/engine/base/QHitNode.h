// The box of one object in a QHitCheck.

#pragma once

#include "object/class.h"

class TreeNode;

class QHitNode final : public Object {
public:
    void construct(const Value& object);
    QHitNode();
    ~QHitNode() override;
    void clear(bool isClearOnly = false); // Takes it out of its leaves, unless these have been emptied.

    double x = 0, y = 0, x2 = 0, y2 = 0;
    Text group;
    Value o; // The object.
    int key = 0; // Its number in the program.

private:
    friend class QHitCheck;
    friend TreeNode;

    std::vector<Ref<TreeNode>> m_leaves;
    int m_lastQuery = 0; // The query that found it last.
};

template <>
Class& classOf<QHitNode>();
