// One layer of a scene: a clip, a picture or an emitter, that the camera passes at a speed of its own.

#pragma once

#include "display/container.h"

class QWorldBackground final : public Sprite {
public:
    using Sprite::y;
    double y() const override { return m_y; } // Without what the camera and shakes add
    void y(double) override;
    double shakeY() const { return m_shake; }
    void shakeY(double);

    // The view's size, the width of the floor and the layer's share of the camera's rise, in the layer's units.
    void resize(double width, double height, double floorWidth, double moveYScale);
    void updateCameraX(double zoom, double offset);
    void updateX(double offset = std::numeric_limits<double>::quiet_NaN()); // None: the last one again.
    void updateYScale(double zoomedOut, double risen);
    double getMoveWidth() const { return m_moveWidth; }
    void setMoveWidth(double);

    double max_width = 0; // The floor's
    double moveXScale = 1; // The share of the camera's way that it makes.
    double moveYScale = 0;
    bool isFloorMax = false; // It sinks with the floor when the camera rises, and not with the zoom.

private:
    void placeY();

    double m_moveWidth = 0;
    double m_sinks = 0; // How far it sinks at most.
    Point m_view;
    double m_zoom = 1, m_offset = 0;
    bool m_moves = false;
    double m_y = 0, m_shake = 0, m_sunk = 0;
};

template <>
Class& classOf<QWorldBackground>();
