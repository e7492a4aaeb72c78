#include "engine/world/WorldEffects.h"

#include "device/device.h"
#include "display/stage.h"
#include "engine/base/Util.h"
#include "engine/movie/QMovieClip.h"
#include "engine/movie/SoundWave.h"
#include "engine/world/QBackground.h"
#include "engine/world/QWorld.h"
#include "engine/world/effects/HitTextEffect.h"
#include "engine/world/effects/ShakeLogic.h"
#include "engine/world/effects/play_once.h"
#include "object/random.h"
#include "object/statics.h"
#include "shell/Config.h"

static Timer standstill; // It ends even when its world is gone.
static const Statics statics(Lifetime::Restart, [] { standstill = {}; });

WorldEffects::WorldEffects(QWorld& world) : m_world(world) { }
WorldEffects::~WorldEffects() = default;

void WorldEffects::beginEffects() { he = make<HitTextEffect>(m_world.zwc); }

void WorldEffects::disposeEffects()
{
    for (const Ref<DisplayObject>& effect : { Ref<DisplayObject>(std::exchange(m_wave, nullptr)),
             Ref<DisplayObject>(std::exchange(m_red, nullptr)), Ref<DisplayObject>(he) })
        if (effect)
            effect->dispose();
    if (m_shakes)
        std::exchange(m_shakes, nullptr)->retire();
}

void WorldEffects::showEffectText(const Text& text, double x, double y, unsigned color, double scale)
{
    const double most = m_world.randMathNum();
    he->showEffectText(text, x + Random::next() * most, y - Random::next() * most, color, scale);
}

// Whoever has stopped the display meanwhile, such as a phone that went to the background, will start it himself.
static void goOn()
{
    if (!Config::NowGpu)
        return;
    if (Config::Active && !Config::gpuStopType)
        Config::NowGpu->start();
    else
        Config::NowGpu->stop(true);
}

void WorldEffects::soundWave(const Point& point, double time, double scale, double step)
{
    if (!Config::NowGpu || m_world.isRetired())
        return;
    if (m_wave)
        m_wave->dispose();
    m_wave = make<SoundWave>(Ref(&m_world), point.x, point.y, scale, step);
    m_world.addChild(m_wave);
    standstill = Device::current().after(time > 0 ? time : 0, [wave = m_wave] {
        wave->out();
        goOn();
    });
    Config::NowGpu->stop();
}

void WorldEffects::shake(int count, double timeScale, double amplitude, double zoom, int type)
{
    if (m_world.isRetired())
        return;
    if (!m_shakes)
        m_shakes = make<ShakeLogic>(Ref(&m_world));
    m_shakes->shake(count, timeScale, amplitude, type);
    if (!std::isnan(zoom) && zoom != 1)
        shakeScale(zoom);
}

void WorldEffects::shakeScale(double zoom, double time)
{
    for (const Ref<PulsingSprite>& layer : { Ref<PulsingSprite>(m_world.bgSp), Ref<PulsingSprite>(m_world.fBgSp),
             Ref<PulsingSprite>(m_world.floorSp), Ref<PulsingSprite>(m_world.shadowSp) })
        if (layer)
            layer->setScale(zoom, time);
}

void WorldEffects::showStageTip()
{
    if (m_world.libObj["mcObjs"]["StageTip"].isAbsent())
        return;
    const Ref<QMovieClip> tip = make<QMovieClip>(m_world.libObj, "StageTip");
    tip->x(std::floor(m_world.width() / 2));
    tip->y(std::floor(m_world.height() / 2));
    playOnce(tip);
    m_world.addChild(tip);
}

Rectangle WorldEffects::getStageRect() const
{
    const Value left = m_world.mcObj["screenX"];
    return { left.isAbsent() ? 0 : left.number() * m_world.bgScale(), -m_world.stageUp(), m_world.contentWidth(),
        m_world.stageHeight };
}

void WorldEffects::fanxiang(bool isOn)
{
    if (!isOn) {
        if (m_red)
            m_red->removeFromParent();
        return;
    }
    if (!m_red) {
        const char* mode = "destinationColor_sourceColor";
        Util::addBlendMode(mode);
        m_red = make<Quad>(1, 1, 0xFF0000);
        m_red->alpha(0.5);
        m_red->blendMode(mode);
    }
    // It reaches beyond the stage, which may shake. The layers are scaled.
    const double scale = m_world.bgScale(), margin = std::floor(50 * scale);
    const Rectangle stage = getStageRect();
    m_red->place((stage.x - margin - m_world.bgSp->x()) / scale, (stage.y - margin - m_world.bgSp->y()) / scale,
        (stage.width + 2 * margin) / scale, (stage.height + 2 * margin) / scale, 0, 0);
    m_world.bgSp->addChild(m_red);
}
