#include "display/sprite3d.h"

REFLECT(Sprite3D, Sprite, scaleZ, rotationX, rotationY, rotationZ);

void Sprite3D::scaleX(double value) { turn(m_scaleX, value); }
void Sprite3D::scaleY(double value) { turn(m_scaleY, value); }
void Sprite3D::rotationX(double value) { turn(m_rotationX, value); }
void Sprite3D::rotationY(double value) { turn(m_rotationY, value); }
void Sprite3D::rotationZ(double value) { turn(m_rotationZ, value); }

// Turns go first around x, then y, then z. What is left in the plane is a scale and a direction for each axis.
void Sprite3D::turn(double& property, double value)
{
    property = value;
    const double sineX = std::sin(m_rotationX), cosineX = std::cos(m_rotationX), sineY = std::sin(m_rotationY),
                 cosineY = std::cos(m_rotationY), sineZ = std::sin(m_rotationZ), cosineZ = std::cos(m_rotationZ);
    const Point right{ cosineY * cosineZ, cosineY * sineZ },
        down{ sineX * sineY * cosineZ - cosineX * sineZ, sineX * sineY * sineZ + cosineX * cosineZ };
    DisplayObject::scaleX(m_scaleX * right.length());
    DisplayObject::scaleY(m_scaleY * down.length());
    DisplayObject::skewY(std::atan2(right.y, right.x));
    DisplayObject::skewX(std::atan2(-down.x, down.y));
}
