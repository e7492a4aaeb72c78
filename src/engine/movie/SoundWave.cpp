#include "engine/movie/SoundWave.h"

#include "display/stage.h"
#include "display/tween.h"
#include "shell/Config.h"

REFLECT(SoundWave, Image, advanceTime, out);

void SoundWave::construct(const Ref<DisplayObject>& display, double centerX, double centerY, double scale, double step)
{
    m_display = display;
    m_scale = scale > 0 ? scale : 1;
    m_step = step;
    touchable(false);
    const double width = std::max(display->width(), 1.0), height = std::max(display->height(), 1.0);
    m_snapshot = make<QRenderTexture>(width * m_scale, height * m_scale);
    m_rings = make<QRenderTexture>(width, height);
    m_ring = make<Image>(m_snapshot);
    m_ring->pivotX(centerX);
    m_ring->pivotY(centerY);
    m_ring->x(centerX);
    m_ring->y(centerY);
    Image::construct(m_rings);
    drawRings();
}

void SoundWave::drawRings()
{
    m_snapshot->clear();
    m_rings->clear();
    m_snapshot->draw(m_display, Matrix{});
    double scale = 1 / m_scale;
    for (int tenths = 10; tenths > 0; --tenths, scale += m_step) {
        m_ring->scale(scale);
        m_rings->draw(m_ring, nullptr, tenths / 10.0);
    }
}

void SoundWave::advanceTime(double) { drawRings(); }

void SoundWave::out()
{
    if (std::exchange(m_isEnding, true) || !Config::NowGpu)
        return;
    alpha(0.5);
    Config::NowGpu->clock->remove(this);
    const Ref<Tween> fading = make<Tween>(Ref(this), 0.5, "easeOut");
    fading->fadeTo(0);
    fading->onComplete = bind<&SoundWave::dispose>(this);
    Config::NowGpu->clock->add(fading);
}

void SoundWave::dispose()
{
    const Ref<SoundWave> kept = this;
    if (!m_snapshot)
        return;
    if (Config::NowGpu) {
        Config::NowGpu->clock->remove(this);
        Config::NowGpu->clock->removeTweens(this);
    }
    std::exchange(m_snapshot, nullptr)->dispose();
    std::exchange(m_rings, nullptr)->dispose();
    m_display = nullptr;
    m_ring = nullptr;
    removeFromParent();
    Image::dispose();
}
