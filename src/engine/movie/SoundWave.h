// A still picture of a display with rings around a point, each larger and fainter: for the moment in which a world
// halts.

#pragma once

#include "display/animation_clock.h"
#include "display/quad.h"
#include "engine/movie/QTexture.h"

class SoundWave final : public Image, public Animated {
public:
    void construct(
        const Ref<DisplayObject>& display, double centerX, double centerY, double scale = 1.2, double step = 0.03);
    void dispose() override;
    void advanceTime(double seconds) override; // Shows the display as it looks now.
    void out(); // Lets it fade and go.

private:
    void drawRings();

    Ref<DisplayObject> m_display;
    Ref<QRenderTexture> m_snapshot;
    Ref<QRenderTexture> m_rings;
    Ref<Image> m_ring;
    double m_scale = 1;
    double m_step = 0;
    bool m_isEnding = false;
};

template <>
Class& classOf<SoundWave>();
