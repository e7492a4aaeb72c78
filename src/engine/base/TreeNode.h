// A rectangle of a QHitCheck. It is divided into four, or a leaf that holds boxes.

#pragma once

#include "engine/base/QHitNode.h"

class QHitCheck;

class TreeNode final : public Object {
public:
    // `deep` levels lie below it. What is found goes to the owner.
    void construct(double x, double y, double w, double h, int deep, int depth, QHitCheck* owner);

    // Enters a box in all leaves that it may touch. Without a node, finds those that it hits: of all groups but
    // `group`, or of that one alone if the type is not 0.
    void check(double x, double y, double x2, double y2, const Ref<QHitNode>& node, const Text& group = nullptr,
        int checkType = 0);
    void checkAllkHit(); // Finds all that hit another one.
    void remove(const Ref<QHitNode>&);
    void clear();
    void leave(); // The owner has gone.

    Ref<TreeNode> q1, q2, q3, q4; // Upper right, lower right, lower left, upper left.
    int deep = 0, depth = 0;
    double _x = 0, _y = 0, _w = 0, _h = 0;
    double check1x = 0, check1y = 0; // The lines that divide it.
    int key = 0; // Its number in the program.

private:
    void find(double x, double y, double x2, double y2, const Text& group, int checkType) const;

    QHitCheck* m_owner = nullptr;
    std::vector<Ref<QHitNode>> m_data;
};

template <>
Class& classOf<TreeNode>();
