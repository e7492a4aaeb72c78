/*
 * Starts a clip that its own listener, holding no reference, disposes of.
 */
#include "engine/world/effects/play_once.h"

void playOnce(const Ref<QMovieClip>& clip)
{
    clip->addEventListener(QMovieClip::EVENT_FRAME_COMPLETE, [clip = clip.get()] { clip->dispose(); });
    clip->play();
}
