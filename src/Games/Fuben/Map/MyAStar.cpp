#include "Games/Fuben/Map/MyAStar.h"

REFLECT(MyAStar, Object, getRoad, canXieline);

void MyAStar::construct(const Ref<List>& rows, bool canXie)
{
    m_rows = rows;
    canXieline = canXie;
}

void MyAStar::destroyF()
{
    if (m_passable)
        m_passable->clear();
    m_passable = nullptr;
    m_rows = nullptr;
}

bool MyAStar::canEnter(int row, int column) const
{
    return row >= 0 && row < m_height && column >= 0 && column < m_width && m_isOpen[row * m_width + column];
}

Ref<List> MyAStar::getRoad(int startRow, int startColumn, int endRow, int endColumn, const Ref<Map>& passable)
{
    m_passable = passable;
    m_height = m_rows->length();
    m_width = m_height > 0 && m_rows->at(0).as<List>() ? m_rows->at(0).as<List>()->length() : 0;
    m_isOpen.assign(m_height * m_width, false);
    for (int row = 0; row < m_height; ++row)
        if (const auto* cells = m_rows->at(row).as<List>())
            for (int column = 0; column < m_width; ++column)
                m_isOpen[row * m_width + column] = passable->has(cells->at(column));
    m_endRow = endRow;
    m_endColumn = endColumn;
    if (!canEnter(endRow, endColumn) || m_rows->at(endRow)[endColumn].number() == 0)
        return nullptr;
    if (startRow < 0 || startRow >= m_height || startColumn < 0 || startColumn >= m_width)
        return list();

    m_isKnown.assign(m_isOpen.size(), false);
    m_isKnown[startRow * m_width + startColumn] = true;
    m_points = { { startRow, startColumn, -1, 0 } };
    m_open = {};
    for (int here = 0;; m_open.pop()) {
        expand(here);
        if (m_open.empty())
            return list();
        here = m_open.top().point;
        if (m_points[here].row == endRow && m_points[here].column == endColumn)
            return wayTo(here);
    }
}

void MyAStar::expand(int from)
{
    const auto [row, column, parent, cost] = m_points[from];
    if (canXieline)
        for (const auto& [down, right] : { std::pair{ 1, -1 }, { 1, 1 }, { -1, 1 }, { -1, -1 } })
            if (canEnter(row + down, column) && canEnter(row, column + right))
                offer(from, row + down, column + right, cost + BASE_VALUE);
    for (const auto& [down, right] : { std::pair{ 1, 0 }, { 0, 1 }, { -1, 0 }, { 0, -1 } })
        offer(from, row + down, column + right, cost + LINE_VALUE);
}

void MyAStar::offer(int from, int row, int column, double cost)
{
    if (!canEnter(row, column) || std::exchange(m_isKnown[row * m_width + column], true))
        return;
    const double left = (std::abs(m_endRow - row) + std::abs(m_endColumn - column)) * 10;
    m_open.push({ cost + left, static_cast<int>(m_points.size()) });
    m_points.push_back({ row, column, from, cost });
}

Ref<List> MyAStar::wayTo(int point) const
{
    const Ref<List> way = list();
    for (; point >= 0; point = m_points[point].parent)
        way->add(list({ m_points[point].row, m_points[point].column }));
    return way->reverse();
}
