#include "Games/Town/Town_City_build.h"

#include "assets/atlas/SwfMovieClip.h"

REFLECT(Town_City_build, Object, onClickF);

void Town_City_build::construct(const Ref<DisplayObject>& child)
{
    m_clip = dynamic_cast<SwfMovieClip*>(child.get());
    if (!m_clip)
        return;
    m_clip->loop = true;
    m_clip->play();
}

void Town_City_build::destroyF()
{
    if (m_clip)
        m_clip->completeFunction = nullptr;
    m_clip = nullptr;
    retire();
}

void Town_City_build::onClickF()
{
    if (!m_clip)
        return;
    m_clip->loop = false;
    m_clip->completeFunction = whileAlive(this, [this] {
        m_clip->loop = true;
        m_clip->gotoAndPlay("待机");
    });
    m_clip->gotoAndPlay("点击");
}
