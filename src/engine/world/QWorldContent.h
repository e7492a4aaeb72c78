// All that a world shows, as one sprite that the camera moves and zooms. Its backgrounds lag behind by their depth, and
// what stands on the floor sinks with it when the camera rises.

#pragma once

#include "display/container.h"

class QWorld;

class QWorldContent final : public Sprite {
public:
    Ref<QWorld> world() const; // Null once it has gone.

    using Sprite::scaleX;
    using Sprite::scaleY;
    using Sprite::x;
    using Sprite::y;
    void x(double) override;
    void y(double) override;
    void scaleX(double) override;
    void scaleY(double) override;
    Ref<DisplayObject> addChildAt(const Ref<DisplayObject>& child, int index) override;
    // The place alone: nothing inside is laid out anew, and nobody hears of it.
    double superX() const { return Sprite::x(); }
    void superX(double x) { Sprite::x(x); }
    double superY() const { return Sprite::y(); }
    void superY(double y) { Sprite::y(y); }

    double shakeY() const { return m_shake; }
    void shakeY(double); // Moves all but the backgrounds.
    double floorOffset() const { return m_floorOffset + m_shake; } // Where what stands on the floor lies now.
    void cameraUpdate(double left, double right, double up, double down); // The camera's bounds.

    double floorScale = 0; // How much of the camera's rise the floor makes.

private:
    void sinkFloors();
    void placeFloors();

    double m_shake = 0;
    double m_floorOffset = 0;
    double m_lowest = 0; // The least y that the camera allows.
};

template <>
Class& classOf<QWorldContent>();
