// Finds a way over a grid of squares. It heads straight for the goal, so the way need not be the shortest.
//
//     const Ref<MyAStar> search = make<MyAStar>(grid);
//     const Ref<List> way = search->getRoad(row, column, goalRow, goalColumn, dictionary({ { 1, true } }));
//     search->destroyF();

#pragma once

#include "object/class.h"

#include <queue>

class MyAStar final : public Object {
public:
    static constexpr double BASE_VALUE = 1.4; // The cost of a diagonal step.
    static constexpr double LINE_VALUE = 1;

    void construct(const Ref<List>& rows, bool canXie = false); // `canXie`: diagonal steps, but around no corner.
    void destroyF(); // Empties what was given as passable, too.

    // [row, column] from the start to the end. Empty when there is no way, null when the end can't be entered at all.
    // `passable` has an entry for each value of the grid that may be entered.
    Ref<List> getRoad(int startRow, int startColumn, int endRow, int endColumn, const Ref<Map>& passable);

    bool canXieline = false;

private:
    struct Point {
        int row;
        int column;
        int parent; // The parent's index, or -1.
        double cost; // The cost so far.
    };
    struct Open {
        double total; // The cost with the estimate to the end.
        int point; // The point that was found first comes first of two alike.

        bool operator<(const Open& other) const
        {
            return total > other.total || (total == other.total && point > other.point);
        }
    };

    bool canEnter(int row, int column) const;
    void expand(int from);
    void offer(int from, int row, int column, double cost);
    Ref<List> wayTo(int point) const;

    Ref<List> m_rows;
    Ref<Map> m_passable;
    int m_height = 0;
    int m_width = 0;
    int m_endRow = 0;
    int m_endColumn = 0;
    std::vector<char> m_isOpen; // True for each square that can be entered.
    std::vector<char> m_isKnown;
    std::vector<Point> m_points;
    std::priority_queue<Open> m_open;
};

template <>
Class& classOf<MyAStar>();
