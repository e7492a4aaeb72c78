// A layer of what stands or lies on a world's floor. The camera and the ground's shakes move it together.

#pragma once

#include "engine/world/PulsingSprite.h"

class FloorSprite final : public PulsingSprite {
public:
    void construct(bool isSteady = false) { m_isSteady = isSteady; } // A steady one does not shake.

    using PulsingSprite::y;
    double y() const override { return m_base; } // Without shakes
    void y(double) override;
    double shakeY() const { return m_shake; }
    void shakeY(double);

private:
    bool m_isSteady = false;
    double m_base = 0;
    double m_shake = 0;
};

template <>
Class& classOf<FloorSprite>();
