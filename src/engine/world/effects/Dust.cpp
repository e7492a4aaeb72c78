/*
 * Draws up to 1000 drifting, fading motes as one batch, about ten times a second. Beginning needs
 * a size, a stage and the texture, which may come in any order, so it is tried again at each
 * occasion until it succeeds. The list of living fields lets one call pause those off the screen
 * and wake the others.
 */
#include "engine/world/effects/Dust.h"

#include "device/device.h"
#include "display/stage.h"
#include "engine/assets/QAssetManager.h"
#include "engine/base/Util.h"
#include "object/random.h"
#include "shell/Config.h"

REFLECT(Dust, MeshBatch, checkDust);

// Bare pointers, so both dispose() and the destructor take the field out.
static std::vector<Dust*> fields;

void Dust::construct()
{
    touchable(false);
    addEventListener(Event::ADDED_TO_STAGE, bind<&Dust::begin>(this));
    fields.push_back(this);
}

Dust::~Dust() { std::erase(fields, this); }

void Dust::dispose()
{
    std::erase(fields, this);
    if (Config::NowGpu)
        Config::NowGpu->clock->remove(this);
    MeshBatch::dispose();
    retire();
}

void Dust::width(double width)
{
    m_size.x = width;
    begin();
}

void Dust::height(double height)
{
    m_size.y = height;
    begin();
}

void Dust::begin()
{
    constexpr int most = 1000;
    const Ref<Texture> texture = QAssetManager::getInstance()->getLibTexture("effect", "灰尘");
    // The image also marks that it has begun: the motes are made once, and a later size counts
    // only for those renewed.
    if (m_image || !(m_size.x > 0 && m_size.y > 0) || !stage() || !texture)
        return;
    m_image = make<Image>(texture);
    while (m_motes.size() < most)
        m_motes.push_back(mote());
    Config::NowGpu->clock->add(this);
}

Dust::Mote Dust::mote() const
{
    // Speed and fade are per step: alpha 0.4 with fade 0.02 lasts 20 steps, some two seconds.
    return { { Random::next() * m_size.x, Random::next() * m_size.y }, { Random::next() * 3, Random::next() * 0.5 },
        Util::mmToPixels(0.6) * Random::next(), Random::next() * 0.5, Random::next() * 0.05 };
}

void Dust::advanceTime(double)
{
    const double now = Device::current().now();
    // Between steps the batch keeps its last picture.
    if (now - m_lastStep < 100 || !stage())
        return;
    m_lastStep = now;
    reset();
    for (Mote& mote : m_motes) {
        mote.place = mote.place + mote.speed;
        mote.alpha -= mote.fade;
        if (mote.alpha <= 0)
            mote = this->mote();
        const double scale = mote.size / m_image->texture()->width();
        addImage(m_image, mote.alpha, Matrix{ scale, 0, 0, scale, mote.place.x, mote.place.y });
    }
}

bool Dust::isSeen() const
{
    const Ref<Stage> screen = stage();
    const Rectangle place = matrixTo(nullptr) * Rectangle{ 0, 0, m_size.x, m_size.y };
    return screen && place.overlaps({ 0, 0, screen->stageWidth, screen->stageHeight });
}

void Dust::checkDust()
{
    constexpr std::size_t fewer = 200;
    // Goes through a copy, so a change to the list meanwhile does no harm.
    for (const Ref<Dust> field : std::vector<Dust*>(fields)) {
        field->begin(); // Its picture may have come meanwhile.
        if (!field->m_image)
            continue;
        if (field->isSeen()) {
            Config::NowGpu->clock->add(field);
            continue;
        }
        Config::NowGpu->clock->remove(field);
        // Nothing refills it, as begin() does its work only once.
        if (field->m_motes.size() > fewer)
            field->m_motes.resize(fewer);
    }
}
