// A sprite that also turns around its two flat axes, seen from far away.

#pragma once

#include "display/container.h"

class Sprite3D : public Sprite {
public:
    double scaleX() const override { return m_scaleX; }
    void scaleX(double) override;
    double scaleY() const override { return m_scaleY; }
    void scaleY(double) override;
    double scaleZ() const { return m_scaleZ; } // What it holds is flat, so this only reads back.
    void scaleZ(double value) { m_scaleZ = value; }
    double rotationX() const { return m_rotationX; } // Radians
    void rotationX(double);
    double rotationY() const { return m_rotationY; }
    void rotationY(double);
    double rotationZ() const { return m_rotationZ; }
    void rotationZ(double);
    double rotation() const override { return m_rotationZ; }
    void rotation(double value) override { rotationZ(value); }

private:
    void turn(double& property, double value);

    double m_scaleX = 1, m_scaleY = 1, m_scaleZ = 1;
    double m_rotationX = 0, m_rotationY = 0, m_rotationZ = 0;
};

template <>
Class& classOf<Sprite3D>();
