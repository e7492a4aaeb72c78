#include "engine/movie/QBlendMode.h"

#include "display/blend_mode.h"

REFLECT(QBlendMode, Object, OVERLAY, OVERLAY2, INVERT_MASK, BELOW_COLOR, Q_VENK, registerModes);

void QBlendMode::registerModes()
{
    BlendMode::registerMode(OVERLAY, "oneMinusSourceColor", "destinationColor");
    BlendMode::registerMode(OVERLAY2, "oneMinusDestinationAlpha", "destinationColor");
    BlendMode::registerMode(INVERT_MASK, "oneMinusDestinationColor", "oneMinusSourceColor");
    BlendMode::registerMode(BELOW_COLOR, "destinationAlpha", "sourceColor");
    BlendMode::registerMode(Q_VENK, "destinationColor", "sourceColor");
}
