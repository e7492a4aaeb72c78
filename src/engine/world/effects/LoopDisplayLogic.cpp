/*
 * Lays copies of one picture in a row and slides the row by `speed` in each frame. Whenever it has
 * gone a tile's width, it falls back by that much, which can't be seen, as the tiles are alike.
 * The clock holds it from construct() to dispose().
 */
#include "engine/world/effects/LoopDisplayLogic.h"

#include "display/quad.h"
#include "display/stage.h"
#include "shell/Config.h"

REFLECT(LoopDisplayLogic, QSprite);

void LoopDisplayLogic::construct(const Ref<DisplayObject>& display, double viewWidth, double speed)
{
    m_speed = speed;
    m_tile = display->width();
    const auto* container = dynamic_cast<const Container*>(display.get());
    const Ref<Image> picture = dynamic_cast<Image*>(container ? container->getChildAt(0).get() : display.get());
    if (!picture || !(m_tile > 0))
        throw Error("There is no picture that could go round");
    const Matrix place = picture->matrixTo(display->parent().get());
    // A view of 1000 with tiles of 300 and a speed of 5 needs 4 + 1 + 1 = 6 tiles.
    const double count = std::ceil(viewWidth / m_tile) + std::ceil(std::abs(speed) / m_tile) + 1;
    for (int index = 0; index < count; ++index) {
        const Ref<Image> tile = make<Image>(picture->texture());
        tile->textureSmoothing("none");
        tile->touchable(false);
        tile->transformationMatrix({ place.a, place.b, place.c, place.d, 0, 0 });
        tile->width(m_tile);
        tile->x(index * m_tile);
        addChild(tile);
    }
    y(place.ty);
    // Moving right, the row begins far to the left: 1000 - 300 * 6 = -800 puts its right end at
    // the view's edge.
    m_start = speed > 0 ? viewWidth - m_tile * count : 0;
    x(m_start);
    if (Config::NowGpu)
        Config::NowGpu->clock->add(this);
}

void LoopDisplayLogic::dispose()
{
    if (Config::NowGpu)
        Config::NowGpu->clock->remove(this);
    QSprite::dispose();
    retire();
}

void LoopDisplayLogic::advanceTime(double)
{
    m_way = std::fmod(m_way + m_speed, m_tile);
    x(m_start + m_way);
}
