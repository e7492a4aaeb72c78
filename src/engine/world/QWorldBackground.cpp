#include "engine/world/QWorldBackground.h"

REFLECT(QWorldBackground, Sprite, shakeY, resize, updateCameraX, updateX, updateYScale, getMoveWidth, setMoveWidth,
    max_width, moveXScale, moveYScale, isFloorMax);

void QWorldBackground::placeY() { Sprite::y(m_y + m_shake + m_sunk); }

void QWorldBackground::y(double y)
{
    m_y = y;
    placeY();
}

void QWorldBackground::shakeY(double shake)
{
    m_shake = shake;
    placeY();
}

void QWorldBackground::updateYScale(double zoomedOut, double risen)
{
    m_sunk = m_sinks * (isFloorMax ? risen : zoomedOut);
    placeY();
}

void QWorldBackground::setMoveWidth(double width)
{
    m_moveWidth = width;
    updateCameraX(m_zoom, m_offset);
}

void QWorldBackground::resize(double width, double height, double floorWidth, double moveYScale)
{
    m_view = { width, height };
    max_width = floorWidth;
    this->moveYScale = moveYScale;
    updateCameraX(m_zoom, m_offset);
}

void QWorldBackground::updateCameraX(double zoom, double offset)
{
    m_zoom = zoom;
    const double room = m_moveWidth * zoom - m_view.x, floorRoom = max_width * zoom - m_view.x;
    m_moves = room > 0 && floorRoom != 0;
    if (m_moves)
        moveXScale = std::abs(room / floorRoom);
    updateX(offset);
}

void QWorldBackground::updateX(double offset)
{
    if (!std::isnan(offset))
        m_offset = offset;
    x(m_moves ? m_offset * moveXScale - m_offset : -m_offset);
}
