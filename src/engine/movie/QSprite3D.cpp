/*
 * Stands in for the one element that it holds, so that a clip can treat the turned element like
 * the element itself. Depth and library name are read from it, and playing and stopping are passed
 * on if it is a clip.
 */
#include "engine/movie/QSprite3D.h"

#include "engine/movie/QMovieClip.h"

REFLECT(QSprite3D, Sprite3D, addIDisplay, img_depth, displayLibName, readonly(displaySrcLibName), setDisplayLinkName,
    play, stop, op);

static const IDisplay* carried(const QSprite3D& sprite)
{
    return dynamic_cast<const IDisplay*>(sprite.getChildAt(0).get());
}

void QSprite3D::addIDisplay(const Ref<DisplayObject>& element)
{
    // Emptying first keeps the element at index 0, where all the other methods look for it.
    removeChildren();
    addChild(element);
}

int QSprite3D::img_depth() const { return carried(*this) ? carried(*this)->img_depth() : 0; }
Text QSprite3D::displayLibName() const { return carried(*this) ? carried(*this)->displayLibName() : Text(); }

void QSprite3D::play()
{
    if (auto* clip = dynamic_cast<QMovieClip*>(getChildAt(0).get()))
        clip->playMovieClip();
}

void QSprite3D::stop()
{
    if (auto* clip = dynamic_cast<QMovieClip*>(getChildAt(0).get()))
        clip->stopMovieClip();
}
