#include "engine/world/WorldSprite.h"

#include "engine/world/QWorld.h"

REFLECT(WorldSprite, QGameMovieClip, EVENT_SPRITE_MOVE_LISTENER, EVENT_TURN_DIRECTION, isDebugArea, readonly(isPerson),
    world, line, readonly(superY), readonly(jumpY), readonly(gameDirection), moveToX, checkBorderWorld,
    checkWorldBorder, onAreaIn, getAreaHeight, getTop, icoY, follow, stopFollow, isCameraFollow, isFollowCamera,
    isCameraModify, setStopObj, flushShadowImg, flushShadowPosition, addEventListener2, removeEventListener2);
