#include "Games/Fuben/Map/MAP_TmpMovieclip.h"

#include "ui/MyView/TmpMovieClip.h"

REFLECT(MAP_TmpMovieclip, Sprite, row, col, renderIndex);

void MAP_TmpMovieclip::construct(const Ref<SwfSprite>& clip, const Function& onEnd)
{
    touchable(false);
    addChild(make<TmpMovieClip>(clip, whileAlive(this, [this, onEnd] {
        const Ref<MAP_TmpMovieclip> kept = this;
        removeFromParent(true);
        if (onEnd)
            onEnd();
    })));
}
